#pragma once

#include <vector>

namespace Kavrel::Orvo {

// The twice differentiable, piecewise cubic curve through given points, with a given slope at both ends. Outside the
// points, the first and the last piece continue.
class CubicSpline {
 public:
  struct Point {
    double Value, FirstDerivative, SecondDerivative;
  };

  // Throws std::invalid_argument unless there are two or more points and x rises strictly.
  CubicSpline(std::vector<double> x, std::vector<double> y, double startSlope = 0, double endSlope = 0);

  Point At(double x) const;

 private:
  std::vector<double> m_X, m_Y;
  std::vector<double> m_Curvature;  // the second derivative at each point
};

}  // namespace Kavrel::Orvo
