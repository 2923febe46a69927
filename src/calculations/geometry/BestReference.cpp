#include "calculations/geometry/BestReference.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "calculations/numerics/Plane.h"

namespace Kavrel::Orvo {
namespace {

double const Infinity = std::numeric_limits<double>::infinity();
double const Margin = 1e-14;  // for rounding errors of heights on the plane
// In mm: more than the rounding errors of a score, and less than any device can measure. Without it, they would decide
// between planes that are equally good.
double const LeastGain = 1e-9;

bool IsMeasured(SurfacePoint const& point) { return std::isfinite(point.Z); }

Plane Through(SurfacePoint const& p1, SurfacePoint const& p2, SurfacePoint const& p3) {
  Plane plane;
  plane.SetPlane(p1.X, p1.Y, p1.Z, p2.X, p2.Y, p2.Z, p3.X, p3.Y, p3.Z);
  return plane;
}

bool IsGood(Plane const& plane) { return std::abs(plane.C()) > 1e-6; }

// Scores planes against all points, which is slow for n³ planes. A few outermost points rule out nearly all planes, so
// a point that has ruled out a plane is tried first for the next one.
class PlaneScorer {
 public:
  PlaneScorer(std::vector<SurfacePoint> const& points, BestReferenceMode mode)
      : m_Points(points),
        m_OutermostFirst(points),
        m_IsRMS(mode >= BestReferenceMode::NegativeRMS && mode <= BestReferenceMode::GlobalRMS),
        m_Ceiling(mode == BestReferenceMode::Negative || mode == BestReferenceMode::NegativeRMS ? Margin : Infinity),
        m_Floor(mode == BestReferenceMode::Positive || mode == BestReferenceMode::PositiveRMS ? -Margin : -Infinity) {}

  // Infinity unless the score is below `best`.
  double Score(Plane const& plane, double best) {
    double smallest = Infinity, largest = -Infinity;
    for (auto point = m_OutermostFirst.begin(); point != m_OutermostFirst.end(); ++point) {
      double const deviation = point->Z - plane.GetZ(point->X, point->Y);
      smallest = std::min(smallest, deviation);
      largest = std::max(largest, deviation);
      if (largest > m_Ceiling || smallest < m_Floor || (!m_IsRMS && largest - smallest >= best)) {
        std::rotate(m_OutermostFirst.begin(), point, point + 1);
        return Infinity;
      }
    }
    return m_IsRMS ? RMS(plane, best) : largest - smallest;
  }

 private:
  double RMS(Plane const& plane, double best) const {
    double const limit = best * best * m_Points.size() * (1 + 1e-9);
    double sum = 0;
    for (auto const& [x, y, z] : m_Points) {
      double const deviation = z - plane.GetZ(x, y);
      sum += deviation * deviation;
      if (sum > limit) return Infinity;
    }
    return std::sqrt(sum / m_Points.size());
  }

  std::vector<SurfacePoint> const& m_Points;
  std::vector<SurfacePoint> m_OutermostFirst;
  bool m_IsRMS;
  double m_Ceiling;
  double m_Floor;
};

}  // namespace

std::vector<SurfacePoint> MeasuredPoints(std::vector<SurfacePoint> const& points) {
  std::vector<SurfacePoint> measured;
  std::ranges::copy_if(points, std::back_inserter(measured), IsMeasured);
  return measured;
}

ReferenceTriple FindBestReference(std::vector<SurfacePoint> const& points, BestReferenceMode mode) {
  auto const measured = MeasuredPoints(points);
  std::vector<int> indices;
  for (int i = 0; i < std::ssize(points); ++i) {
    if (IsMeasured(points[i])) indices.push_back(i);
  }

  PlaneScorer scorer(measured, mode);
  ReferenceTriple result = {-1, 0, 0};
  double best = Infinity;
  for (int i = 0; i < std::ssize(measured); ++i) {
    for (int j = 0; j < i; ++j) {
      for (int k = 0; k < j; ++k) {
        Plane const plane = Through(measured[i], measured[j], measured[k]);
        if (!IsGood(plane)) continue;
        if (double const score = scorer.Score(plane, best - LeastGain); score < best - LeastGain) {
          best = score;
          result = {indices[i], indices[j], indices[k]};
        }
      }
    }
  }
  return result;
}

bool MakesGoodReference(SurfacePoint const& p1, SurfacePoint const& p2, SurfacePoint const& p3) {
  return IsMeasured(p1) && IsMeasured(p2) && IsMeasured(p3) && IsGood(Through(p1, p2, p3));
}

}  // namespace Kavrel::Orvo
