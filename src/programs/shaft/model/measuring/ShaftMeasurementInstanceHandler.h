#pragma once

#include <QDateTime>
#include <memory>
#include <optional>
#include <vector>

#include "foundation/NotifyPropertyChangedBase.h"
#include "persistence/document/DetectorValuePair.h"
#include "programs/shaft/model/measuring/AngleMatch.h"
#include "programs/shaft/model/measuring/ISMDetectorProvider.h"
#include "programs/shaft/model/measuring/MeasuringTypes.h"

namespace Kavrel::Orvo {
class FrameLoop;
enum class FilterPurpose;
template <class State, class Trigger, class... Arguments>
class StateMachine;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Shaft {

class ShaftDataModel;
class ShaftMeasurementInstance;

// Takes the values of the current coupling: decides when a value may be taken, acquires it as the measuring method
// requires, and starts the next measurement. A command that does not fit the current state is ignored.
class ShaftMeasurementInstanceHandler : public NotifyPropertyChangedBase {
  Q_OBJECT
  Q_PROPERTY(bool CanZeroInclinometer READ CanZeroInclinometer)
  NOTIFIED_READONLY(bool, Active, false)
  NOTIFIED_READONLY(bool, Acquiring, false)
  // The two detectors are at different angles.
  NOTIFIED_READONLY(bool, AngleWarning, false)
  NOTIFIED_READONLY(bool, CanTakeValue, false)
  NOTIFIED_READONLY(bool, CanChangeMeasurementMethodValue, false)
  NOTIFIED_READONLY(bool, CanStartNewMeasurement, false)
  NOTIFIED_READONLY(bool, CanRemoveLastValue, false)
  NOTIFIED_READONLY(Kavrel::Orvo::MeasurementState, MeasurementStatus, MeasurementState::DetectorsMissing)

 public:
  enum class States {
    Inactive,
    Active,
    Active_Init,
    Active_Obstacles,
    Active_Done,
    Active_Idle,
    Active_Acquiring,
    Active_AcquiringSweep,
    Active_AcquiringSweepRegistering,
    Active_AcquiringSweepFinishing,
    Active_AcquiringUncoupledSweep,
    Active_AcquiringUncoupledSweepRegistering,
    Active_AcquiringUncoupledSweepWarning,
    Active_BorderWarning,
    Active_Warning,
    Active_ZeroInclinometer,
    Active_AcquiringManual
  };
  using Answer = std::function<void()>;

  // Degrees: the least distance between two values of a Swaylo measurement.
  static constexpr double SectorWidth = 20;
  // The least rotation-angle quality of a sweep; about 40.5 degrees.
  static constexpr double MinimumSweepRange = 40;

  ShaftMeasurementInstanceHandler(ShaftDataModel& dataModel, ISMDetectorProvider& detectors, FrameLoop const& frames);
  ~ShaftMeasurementInstanceHandler() override;

  States State() const;
  // Of the current measurement.
  MeasurementMethod Method() const;
  int ValuesCount() const;
  // In any measurement of any coupling.
  bool HasAnyMeasureValues() const;
  bool CanZeroInclinometer() const;
  // The last value or sweep of this method at this coupling has ended by itself, while the user may have looked at the
  // shafts.
  bool WasCutShort() const;
  // S and M were at angles too different for a zero of both, and nothing was started since. Only for uncoupled shafts,
  // where they may be.
  bool IsZeroRefused() const { return m_IsZeroRefused; }
  // Raises no notification.
  Shaft::BlockingState BlockingState() const { return m_BlockingState; }

  void Activate();
  // The next Activate shows a complete measurement as done; otherwise it begins another one.
  void Resume() { m_IsResumed = true; }
  // The next Activate begins a measurement with the units, also after an entry by hand.
  void BeginWithUnits() { m_BeginsWithUnits = true; }
  void Inactivate();
  // Takes one point, or starts or stops a sweep.
  void TakeValue();
  void TakeManualValue(double offsetV, double angleV, double offsetH, double angleH);
  void RemoveLastValue();
  void CreateNewMeasurement();
  void SetMethod(MeasurementMethod method);
  // Goes on by so many couplings, or back for a negative number.
  void SwitchCoupling(int step);
  void NextCoupling() { SwitchCoupling(1); }
  void PreviousCoupling() { SwitchCoupling(-1); }
  void DoInclinometerZeroing();
  void AbortAcquiring();

  // Writes the detector's "mode"; its laser type follows when the device confirms.
  static void SetMode(ISMDetectorProvider& provider, PsdDetectorModel& detector, PsdMode mode);

  // Questions, with the actions accept and decline. Without a subscriber they count as accepted.
  Event<Answer, Answer> BorderWarningUserInteraction, InclinometerZeroing;
  Event<> CancelBorderWarningUserInteraction;
  // With the actions ok and cancel; cancel may be empty. Measuring goes on only after an answer.
  Event<MeasurementError, Answer, Answer> MeasurementErrorOccurred;
  Event<> CouplingChanged, MethodChanged, ValuesChanged;
  Event<int> AcquireProgress;  // percent
  // The data file could not be written, for example because the disk is full. A running sweep has ended.
  Event<> StoringFailed;

 private:
  static constexpr char const* MODULE = "ShaftMeasurementInstanceHandler";
  static constexpr int NrOfToleratedNaNValues = 60;
  static constexpr double GoInsideAngleLimit = 3, GoOutsideAngleLimit = 5, MaxApartAtZero = 10;

  enum class Events {
    Activate,
    Inactivate,
    SwitchCoupling,
    SwitchMethod,
    BorderWarningAccepted,
    BorderWarningDeclined,
    ZeroingInclinometer,
    ZeroingInclinometerAccepted,
    ZeroingInclinometerDeclined,
    BeginAcquire,
    AbortAcquire,
    AcquireDone,
    RemoveLastValue,
    Idle,
    Obstacles,
    CreateNewMeasurement,
    Done,
    MeasurementWarningOk
  };
  using Machine = StateMachine<States, Events, int, MeasurementMethod>;
  using Step = void (ShaftMeasurementInstanceHandler::*)();

  // The state machine: InstanceHandlerTransitions.cpp and InstanceHandlerStates.cpp.
  void DefineTransitions();
  void DefineWaitingActions();
  void DefineAcquiringActions();
  void EnterActive();
  void ExitActive();
  void EnterWaiting(bool isIdle);
  void ForbidEditing();
  void Ask(Event<Answer, Answer> const& question, Events accepted, Events declined);

  void Fire(Events event);
  Answer Firing(Events event);
  void OnFailed(std::exception_ptr const& error);
  ShaftMeasurementInstance& Current() const;
  bool IsCompleteWith(int pointCount) const;
  bool SweepIsOK() const;
  bool KeepsSweep() const;
  bool UncoupledSweepIsOk() const;
  void InternalCreateNewMeasurement();
  void InternalDeletePoint();
  void SetCanZeroInclinometer(bool value);

  // What is done with each detector update: InstanceHandlerAcquisition.cpp.
  void Watch(Step step);
  bool HasBorderWarningRaw() const;
  bool HasBorderWarning() const;
  bool HasWrongDetectors() const;
  void CheckObstacles();
  void CheckAngles();
  // The two ends of a cardan shaft are turned one by one. 9-12-3 does without angle sensors.
  bool AreTurnedAlone() const;
  // Call it for each update.
  bool AreApart();
  void WatchObstacles();
  void WatchIdle();
  void WatchBorderWarning();
  void WatchFilters();
  void RegisterSweep();
  void FinishSweep();
  void RegisterUncoupledSweep();
  void EndUncoupledRun();
  bool AcceptsUpdate();
  void CountUnusableUpdate();
  // Like AbortAcquiring, which the user asks for.
  void BreakOff();
  void AddSweepPair(DetectorValuePair const& pair);
  void InternalSavePointMeasure();
  DetectorValuePair Record(FilterPurpose purpose) const;
  void StartAcquiring();
  void EndAcquiring();
  void StartRegistration(int valuesToPurge);
  void SetModes(bool fast);

  ShaftDataModel& m_DataModel;
  ISMDetectorProvider& m_Detectors;
  FrameLoop const& m_Frames;
  std::unique_ptr<Machine> m_FSM;

  bool m_CanZeroInclinometer = false;
  bool m_IsResumed = false;
  bool m_BeginsWithUnits = false;
  bool m_CouplingChangedNeedsToBeFired = false;
  Shaft::BlockingState m_BlockingState = Shaft::BlockingState::None;
  std::optional<DetectorValuePair> m_LastPair;
  int m_SweepValuesToPurge = 0;
  int m_NrOfEncounteredNaNValues = 0;
  std::vector<DetectorValuePair> m_UncoupledSweepValues;
  // The coupling and the method of a value or sweep that was cut short, and is lost or can go on.
  std::optional<std::pair<int, MeasurementMethod>> m_CutShort;
  bool m_IsZeroRefused = false;
  AngleMatch m_Angles;
  // The time stamps of one acquisition follow the frame clock, so that setting the date does not distort a sweep.
  QDateTime m_StartDate;
  double m_StartTime = 0;
  Subscription m_Watch, m_Failures;
};

}  // namespace Kavrel::Orvo::Shaft
