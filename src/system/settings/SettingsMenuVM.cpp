#include "system/settings/SettingsMenuVM.h"

#include "gui/files/FileServices.h"
#include "gui/framework/Frame.h"
#include "persistence/session/SessionManager.h"
#include "system/cloud/CirraneConnectionSettingsVM.h"
#include "system/info/SystemInfoVM.h"
#include "system/settings/DateFormatSettingsVM.h"
#include "system/settings/DeveloperSettingsVM.h"
#include "system/settings/LanguageSettingsVM.h"
#include "system/settings/ResolutionSettingsVM.h"
#include "system/settings/SettingsServices.h"
#include "system/settings/UserInformationVM.h"
#include "system/wifi/WIFISettingsVM.h"

namespace Kavrel::Orvo {

SettingsMenuVM::SettingsMenuVM(SettingsServices& services, std::function<void()> closed)
    : SidebarMenuVM(services.Frame.Units, [this] { Close(); }),
      m_Services(services),
      m_Frame(services.Frame),
      m_Files(services.Files),
      m_Closed(std::move(closed)) {
  SetTitle("Settings");
}

void SettingsMenuVM::AddPages() {
  bool const isDeveloperMode = m_Files.Sessions.IsDeveloperMode();
  AddItem(std::make_unique<ResolutionSettingsVM>(m_Files.Settings, m_Frame.Units, m_Services.Lexicon, isDeveloperMode));
  AddItem(std::make_unique<LanguageSettingsVM>(m_Services.Lexicon));
  if (isDeveloperMode) AddItem(std::make_unique<DeveloperSettingsVM>(m_Services));
  if (m_Files.Settings.IsBeta()) AddItem(std::make_unique<BetaFeatureSettingsViewModel>(m_Services.Features));
  AddItem(std::make_unique<UserInformationVM>(m_Files));
  // Its networks are simulated: elsewhere a connection would be a success that never happened.
  if (isDeveloperMode) AddItem(std::make_unique<WIFISettingsVM>(m_Services.Wifi, m_Files));
  AddItem(std::make_unique<CirraneConnectionSettingsVM>(m_Files.Cloud, m_Files.Frames, m_Files.Popups));
  AddItem(std::make_unique<SystemInfoVM>(m_Services));
  AddItem(std::make_unique<DateFormatSettingsVM>(m_Files.Settings));
}

void SettingsMenuVM::Open(QString const& pageName) {
  // Which pages there are depends on the modes, which may have changed since the last time.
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
  // A tap while the menu slides away would enter a page for which OnExit is never called.
  for (auto const& page : MenuItems) page->SetIsEnabled(false);
  m_Frame.Root.CloseSidebar(LayoutRootViewModel::Left);
  m_Frame.Root.CloseSidebar(LayoutRootViewModel::Right);
  m_Closed();
}

}  // namespace Kavrel::Orvo
