#pragma once

#include <memory>
#include <span>
#include <vector>

namespace Kavrel::Orvo {
struct DetectorValuePair;
}

namespace Kavrel::Orvo::Shaft {

class ShaftMeasurementInstance;

// A measurement being taken, or live adjustments being made after it.
struct AlignmentStep {
  std::shared_ptr<ShaftMeasurementInstance> Measurement;
  int Number;                                      // of the measurement among those of its coupling, from 1
  std::span<DetectorValuePair const> Adjustments;  // empty for the measurement itself

  // The adjustments moved a machine at that coupling. The machine that they moved may have another one.
  bool HasMoved(int coupling) const;
};

// The measurements in their order, with the adjustments where they happened. An adjustment is stored with the
// measurement of its coupling, but in a train other couplings may have been measured or adjusted in between.
// The result is valid until a measurement changes.
std::vector<AlignmentStep> InOrderOfWork(std::span<std::shared_ptr<ShaftMeasurementInstance> const> measurements);

}  // namespace Kavrel::Orvo::Shaft
