#pragma once

#include <vector>

#include "calculations/shaft/IOffsetAngle.h"

namespace Kavrel::Orvo {

// The shim under each flange bolt that takes the angular misalignment out of a vertical machine, relative to the bolt
// that needs most: that one is 0, all others are negative. `flangeDiameter` is the bolt circle's. NaN without a result.
std::vector<double> VerticalShims(IOffsetAngle const& offsetAngle, int bolts, float flangeDiameter);

}  // namespace Kavrel::Orvo
