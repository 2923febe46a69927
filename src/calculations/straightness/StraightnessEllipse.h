#pragma once

#include <vector>

#include "calculations/straightness/StraightnessMeasurementRecord.h"

namespace Kavrel::Orvo {

// What the detector reads at each rotation angle inside a slightly elliptic bore. Angles in radians.
struct StraightnessEllipse {
  static constexpr double SemiAxis = 10000;  // replaces the unknown first semi-axis

  double LaserV = 0;      // vertical centre
  double LaserH = 0;      // horizontal centre
  double PsdYOffset = 0;  // constant term
  double AbDiff = 0;      // second semi-axis minus the first
  double Alpha = 0;       // rotation of the ellipse

  void Update(std::vector<double> const& constants);
  double EvaluatePSDellipse(double angle) const;
  // The ellipse's radius minus its first semi-axis: 0 for a circle.
  double EllipseRadiusFromAngle(double angle) const;
  // Sets the constants and returns the root of the sum of the squared deviations of the readings.
  double FigureOfMerit(std::vector<double> const& constants, std::vector<StraightnessReading> const& readings);
};

// To 12 decimals, ties to even.
double RoundTo12Decimals(double value);

}  // namespace Kavrel::Orvo
