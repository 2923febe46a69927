#pragma once

#include "programs/shaft/model/measuring/ShaftSoftfootMeasurementModel.h"

namespace Kavrel::Orvo::Shaft {

// The S and M detectors of the soft foot check, and what is recorded of them.
class SoftfootMeasurementModel : public ShaftSoftfootMeasurementModel {
 public:
  // From a detector's fixture to its PSD, in mm. The calculation assumes it for all detectors.
  static constexpr double AssumedFixtureOffset = 17;

  explicit SoftfootMeasurementModel(Orvo::DeviceManager& deviceManager);

  // The mean of both detectors; the assumed one when a detector is missing.
  double PsdFixtureOffset() const;
};

}  // namespace Kavrel::Orvo::Shaft
