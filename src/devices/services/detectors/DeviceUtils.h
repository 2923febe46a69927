#pragma once

#include "devices/services/detectors/Detector.h"
#include "devices/services/messages/MessageProxy.h"
#include "foundation/units/UnitAndResolutionHandler.h"

namespace Kavrel::Orvo::DeviceUtils {

// The device object for a device that the bus lists, of the class that its type and protocol need. Null, with a line in
// the log, when the device reports too little of itself.
std::unique_ptr<Detector> CreateDevice(Resource const& resource, IMessageProxy& proxy,
                                       UnitAndResolutionHandler const& units);

}  // namespace Kavrel::Orvo::DeviceUtils
