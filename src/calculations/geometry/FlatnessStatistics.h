// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include "calculations/geometry/ReferencePlane.h"

namespace Kavrel::Orvo {

// Statistics of the referenced heights of the measured points, read by the constructor. NaN without measured points.
class FlatnessStatistics {
 public:
  explicit FlatnessStatistics(std::vector<FlatnessPoint> const& points);

  std::vector<double> const& PointsArray() const { return m_Values; }
  double Max() const;
  double Min() const;
  double PeakToPeak() const;
  double Stddev() const;
  double Avdev() const;
  double Average() const;
  double RMS() const;

 private:
  std::vector<double> m_Values;
};

}  // namespace Kavrel::Orvo
