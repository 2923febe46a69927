#pragma once

#include "calculations/tolerances/SimpleShaftToleranceManager.h"
#include "foundation/types/Enumerations.h"
#include "gui/framework/ObjectListModel.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo::Shaft {

// The limits of one grade, in system units.
class OffsetAngleToleranceVM : public VM {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED(int, Grading)
  // As results of that grade have it.
  NOTIFIED(QColor, Color)
  // The key of the grade's name.
  NOTIFIED(QString, GradingKey)
  NOTIFIED(double, Offset)
  NOTIFIED(double, Angle)
};

// One tolerance table, with its limits for the coupling's speed.
class ShaftCouplingToleranceTableVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Shaft/SelectedTolerance.qml")
  Q_PROPERTY(QString Name READ Name CONSTANT)
  Q_PROPERTY(bool CanBeDeleted READ CanBeDeleted CONSTANT)
  // The user has no such table.
  Q_PROPERTY(bool CameWithMeasurement READ CameWithMeasurement CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* OffsetAngleTolerances READ GetOffsetAngleTolerances CONSTANT)
  NOTIFIED(bool, IsSelected)
  // In Hz.
  NOTIFIED_READONLY(double, RPM)

 public:
  // Follows the manager's speed.
  ShaftCouplingToleranceTableVM(SimpleShaftToleranceManager& manager, SimpleShaftToleranceManager::TablePointer table);

  SimpleShaftToleranceManager::TablePointer const ToleranceTable;
  QString Name() const { return ToleranceTable->Name; }
  bool CanBeDeleted() const { return m_CanBeDeleted; }
  bool CameWithMeasurement() const { return !m_CanBeDeleted && !ToleranceTable->IsStandardTable; }
  ObjectListModel<OffsetAngleToleranceVM> OffsetAngleTolerances;

 private:
  ObjectListModelBase* GetOffsetAngleTolerances() { return &OffsetAngleTolerances; }
  void ShowLimitsFor(double speed);

  bool const m_CanBeDeleted;
  Subscription m_SpeedChanged;
};

}  // namespace Kavrel::Orvo::Shaft
