#pragma once

#include "programs/straightness/prepare/PrepareTableViewModel.h"
#include "programs/straightness/tolerances/StraightnessToleranceListVM.h"

namespace Kavrel::Orvo::Straightness {

// Where the user lays out the points: evenly with the guide, then one by one in the table.
class PreparePageViewModel : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Straightness/PreparePage.qml")
  Q_PROPERTY(Kavrel::Orvo::Straightness::PrepareTableViewModel* Table READ GetTable CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::Straightness::StraightnessToleranceListVM* Tolerances MEMBER m_Tolerances CONSTANT)
  Q_PROPERTY(bool BoreCenterMode READ BoreCenterMode CONSTANT)
  NOTIFIED_READONLY(bool, HasData)
  // The guide replaces all points, so it is offered only to a measurement that had none.
  NOTIFIED_READONLY(bool, PointGuideVisible)
  Q_PROPERTY(int PointCount READ PointCount WRITE SetPointCount NOTIFY GuideChanged)
  Q_PROPERTY(double StartPosition READ StartPosition WRITE SetStartPosition NOTIFY GuideChanged)
  Q_PROPERTY(double EndPosition READ EndPosition WRITE SetEndPosition NOTIFY GuideChanged)
  Q_PROPERTY(double Interval READ Interval WRITE SetInterval NOTIFY GuideChanged)
  COMMAND(CloseGuideCommand, [this] { CloseGuide(); })
  // Goes to the next empty field of the guide, or back to the first. The first is the number of points, which the other
  // fields need.
  COMMAND(
      NextFocusCommand, [this] { FocusNext(); }, [this] { return m_PointCount > 0; })
  COMMAND(
      AddDistanceCommand, [this] { AddPoint(); }, [this] { return !PointGuideVisible(); })
  COMMAND(
      DeleteDistanceCommand, [this] { AskToDelete(); }, [this] { return CanDeleteDistance(); })
  // Opens the keypad for the first distance that is missing, or that another point has.
  COMMAND(EnterDistancesCommand, [this] { EnterDistances(); })
  COMMAND(NextStepCommand,
          [this] { m_Context.Fsm.Fire(HasData() ? StraightnessFSMEvent::Measure : StraightnessFSMEvent::Prepare); })

 public:
  static constexpr int MaxPointCount = 200;

  PreparePageViewModel(StraightnessContext const& context, StraightnessToleranceListVM& tolerances);

  void OnEnter() override;
  void OnExit() override;

  bool BoreCenterMode() const { return m_Context.Logic.IsBoreCenter(); }
  bool CanDeleteDistance() const { return Table.ActiveRow() && !PointGuideVisible(); }

  int PointCount() const { return m_PointCount; }
  void SetPointCount(int value);
  double StartPosition() const { return m_Start; }
  void SetStartPosition(double value) { SetPosition(m_Start, value); }
  double EndPosition() const { return m_End; }
  void SetEndPosition(double value) { SetPosition(m_End, value); }
  double Interval() const { return m_Interval; }
  void SetInterval(double value);
  Q_SIGNAL void GuideChanged();

  PrepareTableViewModel Table;

 private:
  PrepareTableViewModel* GetTable() { return &Table; }
  void SetPosition(double& position, double value);
  void UpdateGuide();
  void Spread();
  void CloseGuide();
  void FocusNext();
  void EnterDistances();
  void AddPoint();
  void AskToDelete();

  StraightnessContext const& m_Context;
  StraightnessToleranceListVM* m_Tolerances;
  int m_PointCount = 0;
  double m_Start = NAN, m_End = NAN, m_Interval = NAN;
  std::array<StraightnessMeasurementPoint, MaxPointCount> m_Points;  // also those that a smaller number leaves out
  bool m_KeepsInterval = false;  // it was typed after the end, which follows from it then, and not the other way round
};

}  // namespace Kavrel::Orvo::Straightness
