#pragma once

#include "gui/dialogs/messages/MessageAreaVM.h"
#include "programs/geometry/GeoBaseContext.h"
#include "programs/geometry/pages/ResultTableVM.h"

namespace Kavrel::Orvo::GeoBase {

// The button of one reference mode.
class FlatnessReferenceModeButtonVM : public NotifyPropertyChangedBase {
  Q_OBJECT
  FOR_VIEWS
  // The mode's name, which ends the keys of its text and icon.
  NOTIFIED(QString, Name)
  NOTIFIED(bool, Selected)
  NOTIFIED(bool, IsEnabled)

 public:
  FlatnessReferenceMode Mode{};
};

// The surface, its table, and the choice of the reference.
class ResultPageVM : public ViewModelBase, public IMessager {
  Q_OBJECT
  VIEW("Orvo/Geometry/ResultPage.qml")
  Q_PROPERTY(Kavrel::Orvo::Scene* Scene READ GetScene CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* AvailableReferenceModes READ GetModes CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::GeoBase::ResultTableVM* Table READ GetTable CONSTANT)
  // In mm; NaN while a point has no value.
  NOTIFIED_READONLY(double, Lowest, NAN)
  NOTIFIED_READONLY(double, Highest, NAN)
  NOTIFIED_READONLY(bool, AllPointsMeasured)
  // Some distances are missing, so the heights are raw, or there are none yet.
  NOTIFIED_READONLY(bool, NeedsDistances)
  NOTIFIED_READONLY(QString, Message)
  COMMAND(PrepareCommand, [this] { m_Context.Fsm.Fire(GeoBaseFSMEvent::Prepare); })
  COMMAND(MeasureCommand, [this] { m_Context.Fsm.Fire(GeoBaseFSMEvent::Measure); })
  COMMAND(ReportCommand, [this] { m_Context.Fsm.Fire(GeoBaseFSMEvent::Report); })

 public:
  explicit ResultPageVM(GeoBaseContext const& context)
      : Table(context.DataModel, context.MeasurementModel.ReferenceModel), m_Context(context) {}

  void OnEnter() override;
  void OnExit() override;

  // An index into AvailableReferenceModes.
  Q_INVOKABLE void SetReferenceMode(int button);
  // The colour of the surface at that value.
  Q_INVOKABLE QColor ColorOf(double value, double lowest, double highest) const;

  ObjectListModel<FlatnessReferenceModeButtonVM> AvailableReferenceModes;
  ResultTableVM Table;

 private:
  Orvo::Scene* GetScene() const { return &m_Context.Scene; }
  ObjectListModelBase* GetModes() { return &AvailableReferenceModes; }
  ResultTableVM* GetTable() { return &Table; }
  FlatnessReferenceModel& Reference() const { return m_Context.MeasurementModel.ReferenceModel; }
  void UpdateResultPage();
  void UpdateStatus();
  bool CountsAsEvenlySpaced() const;
  QString FindMessage() const;

  GeoBaseContext const& m_Context;
};

}  // namespace Kavrel::Orvo::GeoBase
