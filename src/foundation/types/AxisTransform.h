#pragma once

#include <functional>

#include "foundation/types/MathA.h"

namespace Kavrel::Orvo {

// Converts a device's value to the sign convention that all programs use.
using AxisTransform = std::function<double(double)>;

inline double NoTransform(double x) { return x; }
inline double NegateTransform(double x) { return -x; }
inline AxisTransform ScaleTransform(double k) {
  return [k](double x) { return k * x; };
}
inline double Angle_0_360_to_180_Transform(double x) { return MathA::AdjustAngle180(x); }
inline double Angle_0_360_to_180_Mirrored_Transform(double x) { return MathA::AdjustAngle180(-x); }

}  // namespace Kavrel::Orvo
