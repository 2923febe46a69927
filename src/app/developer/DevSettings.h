#pragma once

#include "cloud/app/CirraneEnvironment.h"
#include "foundation/DevSetting.h"
#include "gui/framework/frame/LayoutRootViewModel.h"

namespace Kavrel::Orvo {

// The application's switches for developers, in the order in which they are shown.
std::vector<DevSetting> DevSettings(LayoutRootViewModel& root, Cirrane::CirraneEnvironment& cloud);

}  // namespace Kavrel::Orvo
