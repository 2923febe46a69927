#include "foundation/types/MathA.h"

#include <algorithm>
#include <cmath>

namespace Kavrel::Orvo::MathA {

double AdjustAngle(double p) {
  if (p >= 0 && p <= 360) return p;
  double const rest = std::fmod(p, 360);
  // Whole turns end where repeated subtraction would: at 360 from above, at 0 from below.
  if (rest == 0) return p > 0 ? 360 : 0;
  return rest < 0 ? rest + 360 : rest;
}

double AdjustAngle180(double p) {
  if (p > -180 && p <= 180) return p;
  double const rest = std::fmod(p, 360);
  if (rest <= -180) return rest + 360;
  return rest > 180 ? rest - 360 : rest;
}

double AngleDiff(double a1, double a2) {
  double const difference = std::abs(AdjustAngle(a1) - AdjustAngle(a2));
  return std::min(difference, 360 - difference);
}

double AverageNoAdjust(double a1, double a2) { return std::abs(a1 - a2) <= 180 ? (a1 + a2) / 2 : (a1 + a2 - 360) / 2; }

double Average(double a1, double a2) { return AverageNoAdjust(AdjustAngle(a1), AdjustAngle(a2)); }

}  // namespace Kavrel::Orvo::MathA
