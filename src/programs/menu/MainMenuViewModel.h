#pragma once

#include "programs/menu/HiddenModes.h"
#include "programs/menu/MainMenuFSM.h"
#include "programs/menu/MenuItem.h"

namespace Kavrel::Orvo::Menu {

// The screen between the programs: a tile for each program and tool.
class MainMenuViewModel : public HostedProgram {
  Q_OBJECT
  VIEW("Orvo/Menu/MainMenu.qml")
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Items READ GetItems CONSTANT)
  // The open group and its tiles; null while the whole menu is shown.
  NOTIFIED_READONLY(Kavrel::Orvo::Menu::MenuItem*, OpenGroup)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* GroupItems READ GetGroupItems CONSTANT)
  // The hidden modes that are on, as keys of their names.
  Q_PROPERTY(QStringList Modes READ Modes NOTIFY ModesChanged)
  Q_PROPERTY(bool IsDeveloperMode READ IsDeveloperMode NOTIFY ModesChanged)
  Q_PROPERTY(QString WifiIcon READ WifiIcon NOTIFY WifiIconChanged)
  // Runs the tile that is the parameter.
  COMMAND(MenuCommand, [this](QVariant const& tile) { Execute(*tile.value<MenuItem*>()); })
  COMMAND(CloseGroupCommand, [this] { SetOpenGroup(nullptr); })
  COMMAND(OpenWifiSettings,
          [this] { m_StateMachine.SendEvent(MainMenuFSMEvent::Settings, QString("WifiComponentName")); })
  COMMAND(SystemHomeCommand, [this] { GoToSystemHome(); })
  COMMAND(ToggleDevelopmentModeCommand, [this] { m_HiddenModes.Click(); })

 public:
  explicit MainMenuViewModel(ApplicationServices const& services);

  void Start() override;
  MainMenuFSM& StateMachine() { return m_StateMachine; }
  ObjectListModel<MenuItem> Items, GroupItems;
  QStringList Modes() const;
  bool IsDeveloperMode() const;
  QString WifiIcon() const;

  Q_SIGNAL void ModesChanged();
  Q_SIGNAL void WifiIconChanged();

 private:
  ObjectListModelBase* GetItems() { return &Items; }
  ObjectListModelBase* GetGroupItems() { return &GroupItems; }
  void Fill(ObjectListModel<MenuItem>& items, std::vector<MenuEntry> const& entries) const;
  void FillMenu();
  void Execute(MenuItem& tile);
  void OpenFile(QString const& path);
  void OpenManual();
  void GoToSystemHome();

  ApplicationServices const m_Services;
  MainMenuFSM m_StateMachine;
  HiddenModes m_HiddenModes;
  std::vector<Subscription> m_Changes;
};

}  // namespace Kavrel::Orvo::Menu
