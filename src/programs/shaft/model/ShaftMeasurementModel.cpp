#include "programs/shaft/model/ShaftMeasurementModel.h"

#include "calculations/shaft/VerticalShims.h"
#include "programs/shaft/model/CalcObjectSync.h"
#include "programs/shaft/model/ShaftDataModel.h"

namespace Kavrel::Orvo::Shaft {

ShaftMeasurementModel::ShaftMeasurementModel(Orvo::DeviceManager& deviceManager, ShaftDataModel& dataModel,
                                             FrameLoop const& frames)
    : ShaftSoftfootMeasurementModel(deviceManager),
      DataModel(dataModel),
      LiveHandler(*this, dataModel, frames, !dataModel.IsTrain()),
      InstanceHandler(dataModel, *this, frames),
      ShaftSimulationModel(dataModel, &LiveHandler),
      m_Absences(DetectorUpdated.Subscribe([this, &frames](IDevice& device) {
        // Nobody carries simulated detectors: they are where the user was sent.
        if (ReadinessToGoOn() != Orvo::Readiness::Ready || device.IsDemo()) DataModel.Detectors.OnBeamLost();
        bool const areThere = Readiness() >= (IsBetweenPoints() ? Orvo::Readiness::Ready : Orvo::Readiness::NoBeam);
        if (areThere && m_BothThere.Next(frames.Time()) >= MinAbsence) DataModel.WasInterrupted = true;
      })) {}

bool ShaftMeasurementModel::IsBetweenPoints() const {
  using enum MeasurementMethod;
  auto const& measurement = DataModel.CurrentMeasurement();
  if (!measurement || !measurement->IsBegun() || DataModel.IsDetachedCardan()) return false;
  auto const method = measurement->Method();
  return method == Swaylo || method == MultiPoint || !DataModel.IsHorizontal();
}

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
  auto const measurement = DataModel.LastResult(0);
  SimpleShaftCalcObject calc(true);
  SyncCoupling(calc, DataModel, 0);
  if (measurement) {
    // Shims that were put in leave no result, but the list must still say which.
    auto adjustments = measurement->AdjustmentCollection().Values();
    std::erase_if(adjustments, [](auto const& pair) { return pair.LiveMethod == OffsetAngleLiveMethod::VerticalShim; });
    calc.OffsetAngleObject.Distances = measurement->Distances();
    SyncOffsetAngle(calc, measurement->ActiveValuesCollection(), adjustments, measurement->Method(),
                    measurement->PsdFixtureOffset(), measurement->ZeroInclinometer());
  }
  return Orvo::VerticalShims(calc.OffsetAngleObject, DataModel.Bolts(), DataModel.FlangeDiameter());
}

}  // namespace Kavrel::Orvo::Shaft
