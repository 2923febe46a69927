#include "programs/shaft/model/measuring/MeasuringTypes.h"

#include <array>
#include <cmath>

namespace Kavrel::Orvo::Shaft {

double FixedAngle(AdjustmentMode mode) {
  return std::array<double, 5>{NAN, 90, 0, -90, 180}.at(static_cast<std::size_t>(mode));
}

}  // namespace Kavrel::Orvo::Shaft
