#pragma once

#include "platform/Event.h"
#include "programs/straightness/model/StraightnessDataModel.h"

namespace Kavrel::Orvo::Straightness {

// A detector's readings include its zero, which exists only in its device object. The measurement keeps it, so that
// later readings fit the earlier ones.
class DetectorZero {
 public:
  explicit DetectorZero(StraightnessDataModel& dataModel) : m_DataModel(dataModel) {}

  // Gives the detector the zero that it has in this measurement, and stores each new one. Null: the slot is empty.
  void Follow(IDevice const* detector);

 private:
  StraightnessDataModel& m_DataModel;
  Subscription m_Changed;
};

}  // namespace Kavrel::Orvo::Straightness
