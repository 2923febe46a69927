#pragma once

#include "devices/services/devices/DetectorInfo.h"
#include "devices/services/devices/IDevice.h"
#include "foundation/texts/Lexicon.h"

namespace Kavrel::Orvo::DeviceMarketInfo {

// The name under which a device is sold, in the user's language; simulated and test devices say what they are.
QString GetDeviceProductName(DetectorTypes type, bool isDemo, bool isTest, Lexicon const& lexicon);

// The key of the icon of its kind.
QString GetDeviceIcon(DetectorTypes type);

// The name of a stored or of a present device; empty for a slot without a device.
QString GetDeviceProductName(DetectorInfo const& deviceInfo, Lexicon const& lexicon);
QString GetDeviceProductName(IDevice const& device, Lexicon const& lexicon);

}  // namespace Kavrel::Orvo::DeviceMarketInfo
