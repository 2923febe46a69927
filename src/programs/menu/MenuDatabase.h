#pragma once

#include "programs/menu/MenuItem.h"

namespace Kavrel::Orvo::Menu::MenuDatabase {

std::vector<MenuEntry> const& MainMenu();
// The tile for the maker's service, in the hidden modes.
MenuEntry const& ServiceMenu();

}  // namespace Kavrel::Orvo::Menu::MenuDatabase
