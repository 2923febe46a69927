#pragma once

#include <algorithm>

namespace Kavrel::Orvo {

// Rises from 0 to 1 over the outermost part of a detector on one side, 1 or -1. The threshold is a fraction of half
// the size.
inline double NearBorder(double position, double side, double size, double threshold) {
  double const half = size / 2;
  double const rise = (position * side - half * (1 - threshold)) / (half * threshold);
  return rise > 0 ? std::min(rise, 1.0) : 0;
}

}  // namespace Kavrel::Orvo
