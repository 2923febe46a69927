#pragma once

#include "foundation/types/MathA.h"

namespace Kavrel::Orvo {

// Brings a device's value into the one sign convention that all programs see: a plain function from double to double.
using AxisTransform = double (*)(double);

inline double NoTransform(double x) { return x; }
inline double NegateTransform(double x) { return -x; }
inline double Angle_0_360_to_180_Transform(double x) { return MathA::AdjustAngle180(x); }
inline double Angle_0_360_to_180_Mirrored_Transform(double x) { return MathA::AdjustAngle180(-x); }

}  // namespace Kavrel::Orvo
