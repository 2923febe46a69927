#pragma once

#include <memory>
#include <vector>

#include "devices/demo/DemoSettings.h"
#include "devices/demo/ISimulatedDevice.h"

namespace Kavrel::Orvo {

// Every device that is simulated, the demo devices first; the test devices only with test settings.
std::vector<std::unique_ptr<ISimulatedDevice>> MakeSimulatedUnits(DemoSettings& settings, TestSettings* testSettings);

}  // namespace Kavrel::Orvo
