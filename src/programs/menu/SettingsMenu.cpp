#include "programs/menu/SettingsMenu.h"

#include "gui/framework/Frame.h"
#include "persistence/session/SessionManager.h"

namespace Kavrel::Orvo::Menu {

SettingsMenu::SettingsMenu(ApplicationServices const& services, std::function<void()> closed)
    : m_Services(services), m_Closed(std::move(closed)), m_Menu(services.Frame.Units, [this] { Close(); }) {
  m_Menu.SetTitle("Settings");
}

void SettingsMenu::AddPlaces() {
  m_Menu.MenuItems.Clear();
  auto const add = [this](char const* name, char const* icon, char const* titleKey) {
    m_Menu.AddItem(std::make_unique<MissingSettingVM>(name, icon, titleKey));
  };
  add("Resolution", "Icon.Settings.Units", "Units");
  add("Language", "Icon.Settings.Language", "Settings_Language");
  if (m_Services.Sessions.IsDeveloperMode()) {
    m_Menu.AddItem(std::make_unique<SidebarCommandVM>(m_Services.OpenDeveloperPage, "Dev", "Icon.Placeholder",
                                                      "MainMenu_Mode_Developer"));
  }
  add("User information", "Icon.Settings.User", "Settings_User_Information");
  add("WIFI", "Icon.Wifi", "Settings_Wifi");
  add("Cirrane", "Icon.Settings.Cloud", "Settings_Cirrane_Cirrane");
  add("System", "Icon.Settings.Info", "Settings_SystemInfo");
  add("TimeAndDate", "Icon.Settings.Datetime", "Settings_DateFormat");
}

void SettingsMenu::Open(QString const& place) {
  AddPlaces();
  m_Menu.OpenIn(m_Services.Frame.Root);
  for (auto const& item : m_Menu.MenuItems) {
    if (item->ComponentName() == place) m_Menu.Select(item.get());
  }
}

void SettingsMenu::Close() {
  m_Services.Frame.Root.CloseSidebar(LayoutRootViewModel::Left);
  m_Services.Frame.Root.CloseSidebar(LayoutRootViewModel::Right);
  m_Closed();
}

}  // namespace Kavrel::Orvo::Menu
