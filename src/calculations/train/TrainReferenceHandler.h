#pragma once

#include "calculations/shaft/IOffsetAngle.h"
#include "calculations/straightness/StraightnessReferenceHandler.h"

namespace Kavrel::Orvo {

// The line that a machine train is judged against. A single reference foot moves the line through itself and keeps its
// slope: that of the best fit, or none.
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
