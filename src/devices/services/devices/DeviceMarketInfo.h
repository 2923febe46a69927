#pragma once

#include "devices/bus/catalogue/DetectorTypes.h"
#include "foundation/texts/Lexicon.h"

namespace Kavrel::Orvo::DeviceMarketInfo {

// The name under which a unit is sold, in the user's language; simulated and test units say what they are.
QString GetDeviceProductName(DetectorTypes type, bool isDemo, bool isTest, Lexicon const& lexicon);

}  // namespace Kavrel::Orvo::DeviceMarketInfo
