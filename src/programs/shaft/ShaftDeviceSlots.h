#pragma once

#include <vector>

#include "devices/services/devices/DeviceSlot.h"
#include "foundation/types/Enumerations.h"

namespace Kavrel::Orvo {
struct ApplicationServices;
}

namespace Kavrel::Orvo::Shaft {

// The slots "M" and "S", in this order, with the detectors that the app mode accepts.
std::vector<DeviceSpecification> ShaftDeviceSlots(ShaftAppMode mode, int machineCount,
                                                  ApplicationServices const& services);

}  // namespace Kavrel::Orvo::Shaft
