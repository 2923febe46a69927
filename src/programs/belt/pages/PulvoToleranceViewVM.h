#pragma once

#include "gui/dialogs/sidebar/SidebarMenuVM.h"

namespace Kavrel::Orvo::Pulvo {

class PulvoDataModel;

// One level of a tolerance table.
class ToleranceRowItemVM : public NotifyPropertyChangedBase {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED(double, Angle)  // radians
  NOTIFIED(bool, IsCustom)
  NOTIFIED(bool, IsSelected)
  NOTIFIED(bool, IsSelectedAndDisabled)

 public:
  int Level = 0;
  QString TableName;
};

// The item of the movable sheave's menu that chooses the angle tolerance.
class PulvoToleranceViewVM : public SideMenuItemBase {
  Q_OBJECT
  VIEW("Orvo/Belt/ToleranceView.qml")
  // The levels of all tables, the smallest angle first.
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* ToleranceVms READ GetToleranceVms CONSTANT)
  // The angles are graded.
  NOTIFIED_READONLY(bool, IsOn)
  NOTIFIED(double, NewCustomToleranceValue, NAN)  // radians
  COMMAND(ToggleCommand, [this] { Toggle(); })
  COMMAND(SelectCommand, [this](QVariant const& row) { Select(row.value<ToleranceRowItemVM*>()); })
  COMMAND(
      AddCustomCommand, [this] { AddCustomTolerance(); }, [this] { return CanAddCustomTolerance(); })

 public:
  PulvoToleranceViewVM(PulvoDataModel& dataModel, UnitAndResolutionHandler const& units);

  // The chosen angle; empty while tolerances are off.
  QString Description() const override;
  // Adds the angle that has been typed. All items of this menu store their number when the menu closes.
  void OnExit() override;
  // Switches tolerances on.
  void Select(ToleranceRowItemVM const* row);

  ObjectListModel<ToleranceRowItemVM> ToleranceVms;

 private:
  ObjectListModelBase* GetToleranceVms() { return &ToleranceVms; }
  void Toggle();
  bool CanAddCustomTolerance() const;
  void AddCustomTolerance();
  void Update();
  void AddMissingRows();

  PulvoDataModel& m_DataModel;
  UnitAndResolutionHandler const& m_Units;
  Subscription m_TolerancesChanged;
};

}  // namespace Kavrel::Orvo::Pulvo
