#pragma once

#include "gui/dialogs/sidebar/SidebarMenuVM.h"

namespace Kavrel::Orvo {

class Frame;
struct FileServices;
struct SettingsServices;

// The settings: the list of pages in the left sidebar, the selected page in the right one. Only that page is entered.
class SettingsMenuVM : public SidebarMenuVM {
 public:
  SettingsMenuVM(SettingsServices& services, std::function<void()> closed);

  // At the page of that name, such as "System"; an empty name opens the first one.
  void Open(QString const& pageName);

  void OnEnter() override {}
  void OnExit() override { ItemContainer.SetMenuItem(nullptr); }

 private:
  void AddPages();
  void Close();

  SettingsServices& m_Services;
  Frame& m_Frame;
  FileServices& m_Files;
  std::function<void()> const m_Closed;
};

}  // namespace Kavrel::Orvo
