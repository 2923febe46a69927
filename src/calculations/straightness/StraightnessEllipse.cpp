/*
 * Models the detector reading over the rotation angle as a constant plus the projected laser
 * centre minus the ellipse's deviation from its first semi-axis. FigureOfMerit loads a set of
 * constants and condenses the misfit to the readings into one number.
 */
#include "calculations/straightness/StraightnessEllipse.h"

#include <cmath>
#include <numbers>

namespace Kavrel::Orvo {

// Needs at least five constants, in exactly this order.
void StraightnessEllipse::Update(std::vector<double> const& constants) {
  LaserV = constants[0];
  LaserH = constants[1];
  PsdYOffset = constants[2];
  AbDiff = constants[3];
  Alpha = constants[4];
}

double StraightnessEllipse::EvaluatePSDellipse(double angle) const {
  return PsdYOffset + (std::cos(angle) * LaserV - std::sin(angle) * LaserH) - EllipseRadiusFromAngle(angle);
}

// Polar radius of an ellipse turned by Alpha. With Alpha 0 and AbDiff 2 the result is 2 at angle 0
// and 0 at a right angle.
double StraightnessEllipse::EllipseRadiusFromAngle(double angle) const {
  double const a2 = SemiAxis * SemiAxis;
  double const b2 = (SemiAxis + AbDiff) * (SemiAxis + AbDiff);
  double const s = std::sin(angle), c = std::cos(angle);
  double const sa = std::sin(Alpha), ca = std::cos(Alpha);
  return 1 / std::sqrt(c * c * (sa * sa / a2 + ca * ca / b2) + s * s * (ca * ca / a2 + sa * sa / b2) +
                       2 * s * c * sa * ca * (1 / a2 - 1 / b2)) -
         SemiAxis;
}

double StraightnessEllipse::FigureOfMerit(std::vector<double> const& constants,
                                          std::vector<StraightnessReading> const& readings) {
  Update(constants);
  double sum = 0;
  for (auto const& reading : readings) {
    // Readings carry degrees, the model takes radians.
    double const error = EvaluatePSDellipse(reading->Angle * std::numbers::pi / 180) - reading->ValueY;
    sum += error * error;
  }
  return RoundTo12Decimals(std::sqrt(sum));
}

double RoundTo12Decimals(double value) { return std::nearbyint(value * 1e12) / 1e12; }

}  // namespace Kavrel::Orvo
