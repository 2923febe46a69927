#pragma once

#include "gui/controls/devices/FilterSelectionVM.h"
#include "gui/dialogs/NextStep.h"
#include "gui/plot/graphs/AnimatedLinearGraph.h"
#include "platform/SleepTime.h"
#include "programs/framework/ConnectionWait.h"
#include "programs/framework/dialogs/Question.h"
#include "programs/shaft/softfoot/pages/SoftfootPageVM.h"
#include "programs/shaft/softfoot/pages/SoftfootValueBoxVM.h"

namespace Kavrel::Orvo::Shaft {

// Measures one foot at a time. The automatic sequence follows the foot while its bolt is loosened and tightened, and
// ends when the foot is back; the manual one ends with OK.
class SoftfootMeasurementPageVM : public SoftfootPageVM {
  Q_OBJECT
  VIEW("Orvo/Softfoot/SoftfootMeasurementPage.qml")

 public:
  // What the sequence waits for. Blocked: the noise level; Stable: the foot's return to its start value.
  enum class MeasurementStep { Blocked, Moving, Tighten, Loosen, Stable, Done, ManualMode };
  Q_ENUM(MeasurementStep)

  static constexpr double Y_AXIS_MIN = -0.25, Y_AXIS_MAX = 0.5;

  explicit SoftfootMeasurementPageVM(SoftfootProgram& owner);

  void OnEnter() override;
  // A selected foot counts as measured only when its bolt is already being tightened again, without a gap before.
  void OnExit() override;
  // Asks first when the foot's machine was measured from the neighbouring coupling.
  void TrySetFootActive(int foot);

  SoftfootAnimatedLinearGraph Graph{Y_AXIS_MIN, Y_AXIS_MAX};
  TimeBetween FrameTimes;

 private:
  Q_PROPERTY(Kavrel::Orvo::PlotVM* Plot READ Plot CONSTANT)
  // The main button.
  Q_PROPERTY(Kavrel::Orvo::ButtonInfo* Next READ Next CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::FilterSelectionVM* Filter READ Filter CONSTANT)
  Q_PROPERTY(int MinimumFilterLevel READ MinimumFilterLevel CONSTANT)
  // The box of the selected foot, and of the one that OK would select. Each may be null.
  NOTIFIED_READONLY(Kavrel::Orvo::Shaft::SoftfootValueBoxVM*, ActiveFoot, nullptr)
  NOTIFIED_READONLY(Kavrel::Orvo::Shaft::SoftfootValueBoxVM*, NextFoot, nullptr)
  // A foot's sequence is running.
  NOTIFIED_READONLY(bool, IsFocused)
  // Both beams are on their detectors.
  NOTIFIED_READONLY(bool, IsLive)
  NOTIFIED_READONLY(bool, IsSilent)     // a detector sends nothing
  NOTIFIED_READONLY(bool, HasReadings)  // of the selected foot
  // False while something else comes first: the bolt, or a foot that is measured again.
  NOTIFIED_READONLY(bool, MainIsNext, true)
  NOTIFIED_READONLY(MeasurementStep, Step, MeasurementStep::Blocked)
  NOTIFIED(bool, UseAutomagic)
  // The parameter is the foot index.
  COMMAND(
      SetFootCommand, [this](QVariant const& foot) { TrySetFootActive(foot.toInt()); },
      [this](QVariant const&) { return CanTakeValue() && !IsFocused(); })
  COMMAND(
      OKCommand, [this] { OnOk(); }, [this] { return CanGoOn(); })
  // Leaves the selected foot as it was, for a user who has tapped the wrong one.
  COMMAND(
      CancelCommand, [this] { FinishSequence(false); }, [this] { return IsFocused(); })

  void UpdateMessage() override;
  NextStep FindNext();
  bool IsMainNext() const;
  // The next foot waits while a unit connects.
  bool CanGoOn() const;
  ButtonInfo* Next() { return &m_Next; }
  PlotVM* Plot() { return &Graph; }
  FilterSelectionVM* Filter() const;
  int MinimumFilterLevel() const;

  void OnOk();
  void SetFootActive(int foot);
  void OnFootChanged();
  void Tick();
  void UpdateCanFinish(double now);
  // Asks first when the bolt may not have been loose while its readings were recorded.
  void FinishFoot();
  void FinishSequence(bool isMeasured);
  void AddPoint(int foot);

  ButtonInfo m_Next;
  Question m_Question;
  ConnectionWait m_Connecting;
  // Whether the bolt of the selected foot may be loosened, and for how many seconds nothing could be recorded since
  // then: up to now, and at most.
  bool m_MayLoosen = false;
  double m_Gap = 0, m_LongestGap = 0;
  bool m_CanFinish = false;
  double m_SettlingTime = 0;  // the last time at which the foot could not be finished

  std::size_t m_Wait = 0;  // of the automatic sequence
};

}  // namespace Kavrel::Orvo::Shaft
