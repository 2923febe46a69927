#pragma once

#include "calculations/shaft/IOffsetAngle.h"
#include "calculations/straightness/StraightnessReferenceHandler.h"

namespace Kavrel::Orvo {

// The reference line of a machine train. With a single reference foot the line goes through that foot and keeps its
// slope: that of the best fit, or 0.
class TrainReferenceHandler : public StraightnessReferenceHandler {
 public:
  void UpdateReferencePointCalculations() override;

  // The value minus the line at that distance.
  double Referenced(Direction direction, double distance, double value) {
    return direction == Direction::V ? GetVerticalReferenceValue(distance, value)
                                     : GetHorizontalReferenceValue(distance, value);
  }
};

}  // namespace Kavrel::Orvo
