#include "gui/dialogs/sidebar/SidebarMenuVM.h"

namespace Kavrel::Orvo {

void SideMenuItemContainerVM::SetMenuItem(SideMenuItemBase* item) {
  if (item == m_MenuItem) return;
  if (m_MenuItem) {
    m_MenuItem->SetIsSelected(false);
    m_MenuItem->OnExit();
  }
  m_MenuItem = item;
  if (item) {
    item->SetIsSelected(true);
    item->OnEnter();
  }
  NotifyPropertyChanged("MenuItem");
}

SidebarMenuVM::SidebarMenuVM(UnitText& units, std::function<void()> closeCallback)
    : CloseCallback(std::move(closeCallback)) {
  connect(&units, &UnitText::CurrentChanged, this, [this] {
    for (auto const& item : MenuItems) item->RefreshDescription();
  });
}

void SidebarMenuVM::OpenIn(LayoutRootViewModel& root) {
  // The sidebar still has this menu from the last time; without this, OnEnter would not load the values again.
  root.LeftSideVM().SetContentModel(nullptr);
  ItemContainer.SetMenuItem(nullptr);  // so that the first digit replaces the number here too
  root.OpenCloseSidebar(true, LayoutRootViewModel::Right, &ItemContainer);
  root.OpenCloseSidebar(true, LayoutRootViewModel::Left, this);
  root.SetSidebarOverlayIsVisible(true);
  SelectFirst();
}

void SidebarMenuVM::Select(SideMenuItemBase* item) {
  if (item) ItemContainer.SetMenuItem(item);
}

void SidebarMenuVM::OnEnter() {
  ViewModelBase::OnEnter();
  for (auto const& item : MenuItems) item->OnEnter();
}

void SidebarMenuVM::OnExit() {
  ViewModelBase::OnExit();
  for (auto const& item : MenuItems) item->OnExit();
}

}  // namespace Kavrel::Orvo
