#include "calculations/geometry/ReferencePlaneFunction.h"

#include <algorithm>
#include <limits>

#include "calculations/numerics/Plane.h"

namespace Kavrel::Orvo {

ReferencePlaneFunction::ReferencePlaneFunction(std::vector<SurfacePoint> const& points)
    : m_Points(MeasuredPoints(points)) {}

ReferencePlaneFunction::Deviations ReferencePlaneFunction::Update(std::vector<double> const& constants) const {
  Plane plane;
  plane.SetInclinedZPlane(constants[0], constants[1], 0);
  double smallest = std::numeric_limits<double>::infinity(), largest = -smallest, sum = 0;
  for (auto const& [x, y, z] : m_Points) {
    double const deviation = z - plane.GetZ(x, y);
    smallest = std::min(smallest, deviation);
    largest = std::max(largest, deviation);
    sum += deviation;
  }
  return {smallest, largest, sum / m_Points.size()};
}

}  // namespace Kavrel::Orvo
