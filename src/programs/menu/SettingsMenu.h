#pragma once

#include "gui/dialogs/sidebar/SideMenuItems.h"
#include "programs/framework/ApplicationServices.h"

namespace Kavrel::Orvo::Menu {

// A settings page that this version does not have yet; it says so.
class MissingSettingVM : public SideMenuItemBase {
  Q_OBJECT
  Q_CLASSINFO("View", "Orvo/Menu/MissingSetting.qml")
  QML_ELEMENT
  QML_UNCREATABLE("View models come from C++")

 public:
  using SideMenuItemBase::SideMenuItemBase;
};

// The settings, in both sidebars of the main menu. Developers find their page here.
class SettingsMenu {
 public:
  SettingsMenu(ApplicationServices const& services, std::function<void()> closed);

  // At the page of that name, such as "WIFI"; an empty name opens the first one.
  void Open(QString const& place);

 private:
  void AddPlaces();
  void Close();

  ApplicationServices const m_Services;
  std::function<void()> const m_Closed;
  SidebarMenuVM m_Menu;
};

}  // namespace Kavrel::Orvo::Menu
