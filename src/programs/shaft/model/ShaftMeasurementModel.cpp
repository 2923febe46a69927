#include "programs/shaft/model/ShaftMeasurementModel.h"

#include "calculations/shaft/VerticalShims.h"
#include "programs/shaft/model/ShaftCalcContext.h"
#include "programs/shaft/model/ShaftDataModel.h"

namespace Kavrel::Orvo::Shaft {

ShaftMeasurementModel::ShaftMeasurementModel(Orvo::DeviceManager& deviceManager, ShaftDataModel& dataModel,
                                             FrameLoop const& frames)
    : ShaftSoftfootMeasurementModel(deviceManager),
      DataModel(dataModel),
      LiveHandler(*this, dataModel, frames, !dataModel.IsTrain()),
      InstanceHandler(dataModel, *this, frames),
      ShaftSimulationModel(dataModel, &LiveHandler) {}

void ShaftMeasurementModel::SetGlobalResult(std::shared_ptr<ShaftCalcContext> value) {
  if (value == m_GlobalResult) return;
  m_GlobalResult = std::move(value);
  FireGlobalResultChanged();
}

void ShaftMeasurementModel::FireGlobalResultChanged() {
  GlobalResultChanged();
  ShaftSimulationModel.SetCalcContext(m_GlobalResult);
}

std::vector<double> ShaftMeasurementModel::VerticalShims() const {
  using enum CalculationObjectType;
  ShaftCalcContext const context(DataModel, DataModel.IsAdjusted() ? AsLeft : AsFound, false);
  return Orvo::VerticalShims(context.Couplings().at(0).Result->CouplingOffsetAngle(), DataModel.Bolts(),
                             DataModel.FlangeDiameter());
}

}  // namespace Kavrel::Orvo::Shaft
