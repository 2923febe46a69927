#include "calculations/numerics/Transforms.h"

#include <cmath>
#include <initializer_list>

namespace Kavrel::Orvo::Transforms {

double SemiLog(double value, double logBase) {
  double const magnitude = std::log(std::abs(value) + 1) / std::log(std::abs(logBase));
  return value < 0 ? -magnitude : magnitude;
}

double RoundToSemiLog(double value) {
  if (!std::isfinite(value)) return value;
  for (int exponent = -4;; ++exponent) {
    for (int const level : {1, 2, 5}) {
      double const rounded = std::pow(10, exponent) * level;
      if (rounded > std::abs(value)) return value < 0 ? -rounded : rounded;
    }
  }
}

}  // namespace Kavrel::Orvo::Transforms
