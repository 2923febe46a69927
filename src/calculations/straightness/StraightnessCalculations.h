#pragma once

#include "calculations/straightness/StraightnessBestFit.h"
#include "calculations/straightness/StraightnessMeasurementPoints.h"
#include "calculations/straightness/StraightnessStatistics.h"

namespace Kavrel::Orvo {

// One straightness computation: a row of points with its tolerance, reference line, statistics and best fit.
class StraightnessCalculations {
 public:
  StraightnessCalculations() { Tolerance->SizeProvider = &MeasurementPoints; }
  ~StraightnessCalculations() { Tolerance->SizeProvider = nullptr; }
  StraightnessCalculations(StraightnessCalculations const&) = delete;
  StraightnessCalculations& operator=(StraightnessCalculations const&) = delete;

  std::shared_ptr<StraightnessTolerance> const Tolerance = std::make_shared<StraightnessTolerance>();
  std::shared_ptr<StraightnessReferenceHandler> const ReferenceHandler =
      std::make_shared<StraightnessReferenceHandler>();
  StraightnessMeasurementPoints MeasurementPoints{ReferenceHandler, Tolerance};
  StraightnessStatistics Statistics{MeasurementPoints};
  StraightnessBestFit BestFit{MeasurementPoints, *ReferenceHandler};
  double ReferenceDiameter = 0;

  void Clear() { MeasurementPoints.Clear(); }
  // The bore's diameter at a point, from that of the first point; NaN unless both are measured all round.
  double GetMeanDiameter(int selectedIndex) const;
};

}  // namespace Kavrel::Orvo
