#pragma once

#include "devices/services/detectors/Detector.h"
#include "devices/services/messages/MessageProxy.h"
#include "foundation/units/UnitAndResolutionHandler.h"

namespace Kavrel::Orvo::DeviceUtils {

// Creates the device object for a device that the bus lists; its class depends on type and protocol. Null, with a line
// in the log, when necessary properties are missing.
std::unique_ptr<Detector> CreateDevice(Resource const& resource, IMessageProxy& proxy,
                                       UnitAndResolutionHandler const& units);

}  // namespace Kavrel::Orvo::DeviceUtils
