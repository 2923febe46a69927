#pragma once

#include "platform/Event.h"
#include "programs/straightness/model/StraightnessDataModel.h"

namespace Kavrel::Orvo::Straightness {

// A detector's readings include its zero, which exists only in its device object. The measurement keeps it, so that
// later readings fit the earlier ones.
class DetectorZero {
 public:
  DetectorZero(StraightnessDataModel& dataModel, ConfigManager& config) : m_DataModel(dataModel), m_Config(config) {}

  // Gives the detector the zero that it has in this measurement, and stores each new one. Null: the slot is empty.
  void Follow(IDevice const* detector);

 private:
  QPointF FindZero(std::int32_t serialNumber) const;

  StraightnessDataModel& m_DataModel;
  ConfigManager& m_Config;
  Subscription m_Changed;
};

}  // namespace Kavrel::Orvo::Straightness
