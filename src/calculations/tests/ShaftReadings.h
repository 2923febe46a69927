#pragma once

#include <initializer_list>
#include <vector>

#include "calculations/shaft/OffsetAnglePosition.h"

namespace Kavrel::Orvo {

// What a detector at this position reads when it is turned; the stationary one faces the other way.
inline OffsetAngleDataPair ReadingAt(double angle, OffsetAnglePosition const& position) {
  auto const read = [angle](DetectorPosition const& p, double facing) {
    OffsetAngleDataPoint point{angle, 0, 0};
    double const a = point.Radians();
    point.X = facing * (std::cos(a) * p.X + std::sin(a) * p.Y + p.DrX);
    point.Y = -std::sin(a) * p.X + std::cos(a) * p.Y + p.Dr;
    return point;
  };
  return {0, read(position.Stationary, -1), read(position.Movable, 1)};
}

inline std::vector<OffsetAngleDataPair> ReadingsAt(std::initializer_list<double> angles,
                                                   OffsetAnglePosition const& position) {
  std::vector<OffsetAngleDataPair> pairs;
  for (double const angle : angles) pairs.push_back(ReadingAt(angle, position));
  return pairs;
}

}  // namespace Kavrel::Orvo
