#pragma once

#include "gui/controls/devices/FilterSelectionVM.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/geometry/GeoBaseFSM.h"
#include "programs/geometry/model/GeoBaseMeasurementModel.h"
#include "scene/Scene.h"

namespace Kavrel::Orvo::GeoBase {

// What the pages work with. The program owns it all.
struct GeoBaseContext {
  ApplicationServices const& Services;
  GeoBaseDataModel& DataModel;
  GeoBaseMeasurementModel& MeasurementModel;
  GeoBaseFSM& Fsm;
  Orvo::Scene& Scene;
  FilterSelectionVM& FilterSelection;
};

}  // namespace Kavrel::Orvo::GeoBase
