#pragma once

#include <cmath>

#include "devices/services/properties/ValueProperties.h"

namespace Kavrel::Orvo {

// One axis of Tilt. At the end of its range, the sensor can't tell how much further the device leans: NaN.
inline double FineAngle(SensorProperty const& axis) {
  double const raw = std::isnan(axis.ZeroOffset()) ? axis.Value() : axis.ValueWithoutOffset();
  return axis.Max() > 0 && std::abs(raw) >= axis.Max() ? NAN : axis.Value();
}

}  // namespace Kavrel::Orvo
