#pragma once

#include "programs/menu/MenuItem.h"

namespace Kavrel::Orvo::Menu::MenuDatabase {

std::vector<MenuEntry> const& MainMenu();

}  // namespace Kavrel::Orvo::Menu::MenuDatabase
