#pragma once

#include <cmath>

namespace Kavrel::Orvo {

// Orders doubles with NaN first and all NaN alike, so that they can be sorted and serve as keys.
struct NaNFirst {
  bool operator()(double a, double b) const { return std::isnan(a) ? !std::isnan(b) : a < b; }
};

}  // namespace Kavrel::Orvo
