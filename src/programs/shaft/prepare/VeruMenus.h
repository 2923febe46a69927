#pragma once

#include "programs/shaft/ShaftProgramContext.h"

namespace Kavrel::Orvo {
class SidebarMenuVM;
}

// The "+" menus of the prepare page. Their items are made each time a menu opens, for one machine or coupling.
namespace Kavrel::Orvo::Shaft {

void FillMachineMenu(SidebarMenuVM& menu, ShaftProgramContext const& context, int index);
void FillCouplingMenu(SidebarMenuVM& menu, ShaftProgramContext const& context, int index);

}  // namespace Kavrel::Orvo::Shaft
