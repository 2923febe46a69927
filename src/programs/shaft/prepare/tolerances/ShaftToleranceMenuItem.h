#pragma once

#include "gui/dialogs/sidebar/SidebarMenuVM.h"
#include "programs/shaft/prepare/tolerances/ToleranceListVM.h"

namespace Kavrel::Orvo::Shaft {

// The item of a coupling's menu that shows its tolerance tables.
class ShaftToleranceMenuItem : public SideMenuItemBase {
  Q_OBJECT
  VIEW("Orvo/Shaft/ToleranceMenuItem.qml")
  Q_PROPERTY(Kavrel::Orvo::Shaft::ToleranceListVM* List READ GetList CONSTANT)

 public:
  ShaftToleranceMenuItem(std::shared_ptr<SimpleShaftToleranceManager> const& manager,
                         ApplicationServices const& services)
      : SideMenuItemBase(
            "tolerances", "Icon.Tolerance.Legacy", "PreparePage_VeruMenu_Tolerances",
            [manager] { return manager->Enabled() && manager->CurrentTable() ? manager->CurrentTable()->Name : ""; }),
        List(manager, services) {
    connect(&List, &ToleranceListVM::Updated, this, &SideMenuItemBase::RefreshDescription);
  }

  ToleranceListVM List;

 private:
  ToleranceListVM* GetList() { return &List; }
};

}  // namespace Kavrel::Orvo::Shaft
