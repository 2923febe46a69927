#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

#include "calculations/geometry/BestReference.h"
#include "calculations/numerics/Plane.h"

namespace Kavrel::Orvo {

// The search as it is defined: every height against the plane of every three points. For surfaces without gaps.
inline ReferenceTriple PlainBestReference(std::vector<SurfacePoint> const& points, BestReferenceMode mode) {
  using enum BestReferenceMode;
  double best = std::numeric_limits<double>::infinity();
  ReferenceTriple result = {-1, 0, 0};
  for (int i = 0; i < std::ssize(points); ++i) {
    for (int j = 0; j < i; ++j) {
      for (int k = 0; k < j; ++k) {
        if (!MakesGoodReference(points[i], points[j], points[k])) continue;
        auto const &p = points[i], &q = points[j], &r = points[k];
        Plane plane;
        plane.SetPlane(p.X, p.Y, p.Z, q.X, q.Y, q.Z, r.X, r.Y, r.Z);
        double smallest = std::numeric_limits<double>::infinity(), largest = -smallest, squares = 0;
        for (auto const& [x, y, z] : points) {
          double const deviation = z - plane.GetZ(x, y);
          smallest = std::min(smallest, deviation);
          largest = std::max(largest, deviation);
          squares += deviation * deviation;
        }
        if ((mode == Negative || mode == NegativeRMS) && largest > 1e-14) continue;
        if ((mode == Positive || mode == PositiveRMS) && smallest < -1e-14) continue;
        double const score = mode < NegativeRMS ? largest - smallest : std::sqrt(squares / points.size());
        if (score < best - 1e-9) {  // of equally good ones, the first
          best = score;
          result = {i, j, k};
        }
      }
    }
  }
  return result;
}

}  // namespace Kavrel::Orvo
