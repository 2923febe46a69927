#pragma once

#include "gui/dialogs/sidebar/SidebarMenuVM.h"

namespace Kavrel::Orvo {

class Frame;
class Lexicon;
struct FileServices;

// A settings page that this version does not have yet; it says so.
class MissingSettingVM : public SideMenuItemBase {
  Q_OBJECT
  Q_CLASSINFO("View", "Orvo/System/MissingSetting.qml")
  QML_ELEMENT
  QML_UNCREATABLE("The settings menu makes its pages")

 public:
  using SideMenuItemBase::SideMenuItemBase;
};

// The settings: the list of pages in the left sidebar, the selected page in the right one. Only that page is entered.
class SettingsMenuVM : public SidebarMenuVM {
 public:
  SettingsMenuVM(Frame& frame, Lexicon& lexicon, FileServices& files, std::function<void()> openDeveloperPage,
                 std::function<void()> closed);

  // At the page of that name, such as "WIFI"; an empty name opens the first one.
  void Open(QString const& pageName);

  void OnEnter() override {}
  void OnExit() override { ItemContainer.SetMenuItem(nullptr); }

 private:
  void AddPages();
  void Close();

  Frame& m_Frame;
  Lexicon& m_Lexicon;
  FileServices& m_Files;
  std::function<void()> const m_OpenDeveloperPage;
  std::function<void()> const m_Closed;
};

}  // namespace Kavrel::Orvo
