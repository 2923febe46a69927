#pragma once

#include <cmath>

#include "calculations/shaft/IOffsetAngle.h"

namespace Kavrel::Orvo {

// The misalignment of a detached cardan shaft as the angles at its two coupling points, `distanceAB` apart.
struct AngleAngle {
  double VerticalAAngle;
  double VerticalBAngle;
  double HorizontalAAngle;
  double HorizontalBAngle;

  double AngleA(Direction direction) const { return direction == Direction::V ? VerticalAAngle : HorizontalAAngle; }
  double AngleB(Direction direction) const { return direction == Direction::V ? VerticalBAngle : HorizontalBAngle; }

  // NaN for an offset that the shaft cannot span.
  static AngleAngle From(IOffsetAngle const& source, double distanceAB) {
    auto const tilt = [&](Direction d) { return std::asin(source.Offset(d) / distanceAB * std::cos(source.Angle(d))); };
    double const vertical = tilt(Direction::V);
    double const horizontal = tilt(Direction::H);
    return {vertical + source.VerticalAngle(), -vertical, horizontal + source.HorizontalAngle(), -horizontal};
  }
};

}  // namespace Kavrel::Orvo
