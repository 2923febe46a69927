#include "calculations/shaft/VerticalShims.h"

#include <algorithm>
#include <numbers>

namespace Kavrel::Orvo {

std::vector<double> VerticalShims(IOffsetAngle const& offsetAngle, int bolts, float flangeDiameter) {
  std::vector<double> shims(std::max(bolts, 0));
  double largest = NAN;
  for (int i = 0; i < bolts; ++i) {
    double const angle = std::numbers::pi - 2 * std::numbers::pi * i / bolts;
    shims[i] = -(flangeDiameter / 2) *
               (std::cos(angle) * offsetAngle.HorizontalAngle() + std::sin(angle) * offsetAngle.VerticalAngle());
    largest = std::fmax(largest, shims[i]);
  }
  for (double& shim : shims) shim -= largest;
  return shims;
}

}  // namespace Kavrel::Orvo
