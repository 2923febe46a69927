#pragma once

#include "programs/framework/ApplicationServices.h"
#include "programs/straightness/StraightnessFSM.h"
#include "programs/straightness/model/StraightnessMeasurementLogic.h"
#include "programs/straightness/model/StraightnessToleranceService.h"

namespace Kavrel::Orvo {
class FilterSelectionVM;
}

namespace Kavrel::Orvo::Straightness {

// What the pages work with. The program owns it all.
struct StraightnessContext {
  ApplicationServices const& Services;
  StraightnessDataModel& DataModel;
  StraightnessMeasurementLogic& Logic;
  StraightnessToleranceService& Tolerances;
  StraightnessFSM& Fsm;
  LaserSettingsService& LaserSettings;
  FilterSelectionVM& FilterSelection;
  std::function<void(IDevice&)> OpenLaserCalibrationModule;
};

}  // namespace Kavrel::Orvo::Straightness
