#include "system/settings/SettingsMenuVM.h"

#include "gui/dialogs/sidebar/SideMenuItems.h"
#include "gui/files/FileServices.h"
#include "gui/framework/Frame.h"
#include "persistence/session/SessionManager.h"
#include "system/cloud/CirraneConnectionSettingsVM.h"
#include "system/settings/DateFormatSettingsVM.h"
#include "system/settings/LanguageSettingsVM.h"
#include "system/settings/ResolutionSettingsVM.h"
#include "system/settings/UserInformationVM.h"

namespace Kavrel::Orvo {

SettingsMenuVM::SettingsMenuVM(Frame& frame, Lexicon& lexicon, FileServices& files,
                               std::function<void()> openDeveloperPage, std::function<void()> closed)
    : SidebarMenuVM(frame.Units, [this] { Close(); }),
      m_Frame(frame),
      m_Lexicon(lexicon),
      m_Files(files),
      m_OpenDeveloperPage(std::move(openDeveloperPage)),
      m_Closed(std::move(closed)) {
  SetTitle("Settings");
}

void SettingsMenuVM::AddPages() {
  bool const isDeveloperMode = m_Files.Sessions.IsDeveloperMode();
  AddItem(std::make_unique<ResolutionSettingsVM>(m_Files.Settings, m_Frame.Units, isDeveloperMode));
  AddItem(std::make_unique<LanguageSettingsVM>(m_Lexicon));
  if (isDeveloperMode) {
    AddItem(
        std::make_unique<SidebarCommandVM>(m_OpenDeveloperPage, "Dev", "Icon.Placeholder", "MainMenu_Mode_Developer"));
  }
  AddItem(std::make_unique<UserInformationVM>(m_Files));
  AddItem(std::make_unique<MissingSettingVM>("WIFI", "Icon.Wifi", "Settings_Wifi"));
  AddItem(std::make_unique<CirraneConnectionSettingsVM>(m_Files.Cloud, m_Files.Frames, m_Lexicon));
  AddItem(std::make_unique<MissingSettingVM>("System", "Icon.Settings.Info", "Settings_SystemInfo"));
  AddItem(std::make_unique<DateFormatSettingsVM>(m_Files.Settings));
}

void SettingsMenuVM::Open(QString const& pageName) {
  // Developer mode may have been switched since the last time.
  ItemContainer.SetMenuItem(nullptr);
  MenuItems.Clear();
  AddPages();
  OpenIn(m_Frame.Root);
  for (auto const& page : MenuItems) {
    if (page->ComponentName() == pageName) Select(page.get());
  }
}

void SettingsMenuVM::Close() {
  // The page stays in view while its sidebar slides away.
  if (SideMenuItemBase* const page = ItemContainer.MenuItem()) page->OnExit();
  m_Frame.Root.CloseSidebar(LayoutRootViewModel::Left);
  m_Frame.Root.CloseSidebar(LayoutRootViewModel::Right);
  m_Closed();
}

}  // namespace Kavrel::Orvo
