/*
 * Grades a measured value by the position of the first limit that its magnitude reaches.
 */
#include "calculations/tolerances/ToleranceVector.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Kavrel::Orvo {

double ToleranceVector::Item(int index) const {
  return index < Count() ? Limits.at(static_cast<std::size_t>(index)) : NAN;
}

int ToleranceVector::Grade(double value) const {
  if (std::isnan(value) || std::isnan(Item(0))) return NoTolerance;
  // With limits 0.2 and 0.1, a value of -0.15 first reaches index 1 and gets grade 0; reaching
  // none gives 1.
  auto const reached = std::ranges::find_if(Limits, [value](double limit) { return std::abs(value) >= limit; });
  return static_cast<int>(reached - Limits.begin()) - 1;
}

bool ToleranceVector::IsUsable() const {
  // Starting from the largest finite number also rejects an infinite limit.
  double looser = std::numeric_limits<double>::max();
  for (double const limit : Limits) {
    if (std::isnan(limit)) continue;
    if (limit <= 0 || limit > looser) return false;
    looser = limit;
  }
  return true;
}

}  // namespace Kavrel::Orvo
