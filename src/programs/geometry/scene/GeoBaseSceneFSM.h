#pragma once

#include "programs/framework/ApplicationServices.h"
#include "programs/geometry/GeoBaseFSM.h"
#include "programs/geometry/model/GeoBaseMeasurementModel.h"
#include "scene/Scene.h"

namespace Kavrel::Orvo::GeoBase {

// Makes the scene follow the program's page, its data and the active point.
class GeoBaseSceneFSM {
 public:
  GeoBaseSceneFSM(ApplicationServices const& services, GeoBaseDataModel& dataModel,
                  GeoBaseMeasurementModel& measurement, GeoBaseFSM& fsm);

  Orvo::Scene Scene;

 private:
  void Update(bool isNewPage = false);

  UnitAndResolutionHandler const& m_Units;
  GeoBaseDataModel const& m_DataModel;
  GeoSectionMeasurementHandler const& m_Handler;
  GeoBaseFSMState m_State = GeoBaseFSMState::Running;
  QString m_FocusedFieldKey;
  std::vector<Subscription> m_Events;
};

}  // namespace Kavrel::Orvo::GeoBase
