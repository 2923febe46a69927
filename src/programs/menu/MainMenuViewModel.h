#pragma once

#include "programs/framework/ProgramHost.h"
#include "programs/menu/MenuItem.h"

namespace Kavrel::Orvo::Menu {

// The screen between the programs: a tile for each program and tool.
class MainMenuViewModel : public HostedProgram {
  Q_OBJECT
  Q_CLASSINFO("View", "Orvo/Menu/MainMenu.qml")
  QML_ELEMENT
  QML_UNCREATABLE("The application makes the programs")
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Items READ GetItems CONSTANT)
  // The group that is open, and its tiles; none: the whole menu is shown.
  NOTIFIED_READONLY(Kavrel::Orvo::Menu::MenuItem*, OpenGroup)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* GroupItems READ GetGroupItems CONSTANT)
  // Of each tile, which is the parameter.
  COMMAND(
      MenuCommand, [this](QVariant const& tile) { Execute(*tile.value<MenuItem*>()); },
      [](QVariant const& tile) { return tile.value<MenuItem*>()->IsAvailable; })
  COMMAND(CloseGroupCommand, [this] { SetOpenGroup(nullptr); })

 public:
  explicit MainMenuViewModel(ApplicationServices const& services);

  void Start() override {}
  ObjectListModel<MenuItem> Items, GroupItems;

 private:
  ObjectListModelBase* GetItems() { return &Items; }
  ObjectListModelBase* GetGroupItems() { return &GroupItems; }
  void Fill(ObjectListModel<MenuItem>& items, std::vector<MenuEntry> const& entries) const;
  void Execute(MenuItem& tile);

  ApplicationServices const m_Services;
};

}  // namespace Kavrel::Orvo::Menu
