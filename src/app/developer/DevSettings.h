#pragma once

#include "foundation/DevSetting.h"
#include "gui/framework/frame/LayoutRootViewModel.h"

namespace Kavrel::Orvo {

// The application's switches for developers, in the order in which they are shown.
std::vector<DevSetting> DevSettings(LayoutRootViewModel& root);

}  // namespace Kavrel::Orvo
