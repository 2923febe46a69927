#include "programs/menu/MainMenuViewModel.h"

#include "programs/menu/MenuDatabase.h"

namespace Kavrel::Orvo::Menu {

MainMenuViewModel::MainMenuViewModel(ApplicationServices const& services) : m_Services(services) {
  Fill(Items, MenuDatabase::MainMenu());
}

void MainMenuViewModel::Fill(ObjectListModel<MenuItem>& items, std::vector<MenuEntry> const& entries) const {
  auto const hasProgram = [this](ProgramType type) { return m_Services.Programs.IsAvailable(type); };
  std::vector<std::unique_ptr<MenuItem>> tiles;
  for (MenuEntry const& entry : entries) tiles.push_back(std::make_unique<MenuItem>(entry, hasProgram));
  items.Reset(std::move(tiles));
}

void MainMenuViewModel::Execute(MenuItem& tile) {
  Log::Debug("MainMenu", u"Menu key invoked: {0}", tile.Entry.Key);
  if (tile.IsGroup()) {
    Fill(GroupItems, tile.Entry.Items);
    return SetOpenGroup(&tile);
  }
  if (tile.Entry.Verb == MenuVerb::StartProgram) {
    m_Services.Sessions.StartSession(tile.Entry.Program);
    m_Services.Sessions.StartProgram();
  }
}

}  // namespace Kavrel::Orvo::Menu
