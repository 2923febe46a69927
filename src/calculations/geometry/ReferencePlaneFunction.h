#pragma once

#include <vector>

#include "calculations/geometry/BestReference.h"

namespace Kavrel::Orvo {

// The heights of a surface relative to a plane through the origin. The constants are the plane's inclines along x and
// y.
class ReferencePlaneFunction {
 public:
  // Ignores unmeasured points.
  explicit ReferencePlaneFunction(std::vector<SurfacePoint> const& points);

  double Min(std::vector<double> const& constants) const { return Update(constants).Min; }
  double Max(std::vector<double> const& constants) const { return Update(constants).Max; }
  double Average(std::vector<double> const& constants) const { return Update(constants).Average; }
  double PeakToPeak(std::vector<double> const& constants) const {
    auto const deviations = Update(constants);
    return deviations.Max - deviations.Min;
  }

 private:
  struct Deviations {
    double Min, Max, Average;
  };
  Deviations Update(std::vector<double> const& constants) const;

  std::vector<SurfacePoint> m_Points;
};

}  // namespace Kavrel::Orvo
