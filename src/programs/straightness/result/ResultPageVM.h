#pragma once

#include "gui/plot/graphs/GraphWidgetVM.h"
#include "programs/straightness/common/ReferenceModesViewModel.h"
#include "programs/straightness/common/ResultTableVM.h"
#include "programs/straightness/tolerances/StraightnessToleranceListVM.h"

namespace Kavrel::Orvo::Straightness {

// One line of the statistics, in system units.
class StatItemVM : public NotifyPropertyChangedBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(QString Title MEMBER Title CONSTANT)
  NOTIFIED(double, V)
  NOTIFIED(double, H)

 public:
  explicit StatItemVM(QString title) : Title(std::move(title)) {}
  QString const Title;  // text key
};

// The result of points or bores: the table beside the statistics, or beside the two graphs.
class ResultPageVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Straightness/ResultPage.qml")
  Q_PROPERTY(Kavrel::Orvo::Straightness::ResultTableVM* ResultTable READ GetResultTable CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::Straightness::ReferenceModesViewModel* ReferenceMode READ GetReferenceMode CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::Straightness::StraightnessToleranceListVM* Tolerances MEMBER m_Tolerances CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* StatItems READ GetStatItems CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::GraphWidgetVM* VGraph READ GetVGraph CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::GraphWidgetVM* HGraph READ GetHGraph CONSTANT)
  NOTIFIED_READONLY(bool, GraphModeSelected)
  // Of the active row. A point without a name is named by its distance.
  NOTIFIED_READONLY(QString, DistanceName)
  NOTIFIED_READONLY(double, HighlightedV, NAN)
  NOTIFIED_READONLY(double, HighlightedH, NAN)
  // The mode needs reference points, and none is marked yet.
  NOTIFIED_READONLY(bool, LacksReferencePoints)
  // Names the marked reference points that have no value; otherwise empty.
  NOTIFIED_READONLY(QString, ReferenceWarning)
  // The numbers of the reference points while there are two, so that no other row can be marked; otherwise empty.
  NOTIFIED_READONLY(QString, BothReferences)
  NOTIFIED_READONLY(int, MeasuredCount)
  NOTIFIED_READONLY(int, PointCount)
  // Nothing is left to measure.
  NOTIFIED_READONLY(bool, IsComplete)
  // The values are raw, or compared with the level of one point, and enough to show a line that is not parallel to the
  // beam.
  NOTIFIED_READONLY(bool, HasTilt)
  // -1 when no value has a limit.
  NOTIFIED_READONLY(int, OutsideCount, -1)
  COMMAND(TableModeCommand, [this] { SetGraphMode(false); })
  COMMAND(GraphModeCommand, [this] { SetGraphMode(true); })
  COMMAND(DistancesCommand, [this] { m_Context.Fsm.Fire(StraightnessFSMEvent::Distance); })
  COMMAND(MeasureCommand, [this] { m_Context.Fsm.Fire(StraightnessFSMEvent::Measure); })
  COMMAND(ReportCommand, [this] { m_Context.Fsm.Fire(StraightnessFSMEvent::Report); })

 public:
  ResultPageVM(StraightnessContext const& context, StraightnessToleranceListVM& tolerances);

  void OnEnter() override;
  void OnExit() override;

  ResultTableVM ResultTable;
  ReferenceModesViewModel ReferenceMode;
  ObjectListModel<StatItemVM> StatItems;
  GraphWidgetVM VGraph, HGraph;

 private:
  ResultTableVM* GetResultTable() { return &ResultTable; }
  ReferenceModesViewModel* GetReferenceMode() { return &ReferenceMode; }
  ObjectListModelBase* GetStatItems() { return &StatItems; }
  GraphWidgetVM* GetVGraph() { return &VGraph; }
  GraphWidgetVM* GetHGraph() { return &HGraph; }
  void SetGraphMode(bool showsGraphs);
  void Update();
  QString NameOf(ResultTableRow const& row) const;
  void JudgeRows();

  StraightnessContext const& m_Context;
  StraightnessToleranceListVM* m_Tolerances;
};

}  // namespace Kavrel::Orvo::Straightness
