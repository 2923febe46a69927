#include "programs/menu/MenuItem.h"

namespace Kavrel::Orvo::Menu {

static bool Exists(MenuEntry const& entry, MenuItem::HasProgram const& hasProgram) {
  if (entry.Verb == MenuVerb::StartProgram) return hasProgram(entry.Program);
  return entry.Items.empty() ||
         std::ranges::any_of(entry.Items, [&](MenuEntry const& item) { return Exists(item, hasProgram); });
}

MenuItem::MenuItem(MenuEntry const& entry, HasProgram const& hasProgram)
    : Entry(entry), IsAvailable(Exists(entry, hasProgram)) {}

}  // namespace Kavrel::Orvo::Menu
