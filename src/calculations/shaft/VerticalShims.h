#pragma once

#include <vector>

#include "calculations/shaft/IOffsetAngle.h"

namespace Kavrel::Orvo {

// The height of a vertical machine's flange at each bolt, relative to the highest bolt: that one is 0, and a negative
// value is the shim to add. Bolt 1 is at 9 o'clock. `flangeDiameter` is the bolt circle's. NaN without a result.
std::vector<double> VerticalShims(IOffsetAngle const& offsetAngle, int bolts, float flangeDiameter);

}  // namespace Kavrel::Orvo
