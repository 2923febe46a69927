#include "programs/shaft/softfoot/SoftfootMeasurementModel.h"

#include "devices/services/detectors/PsdDetectorModel.h"

namespace Kavrel::Orvo::Shaft {

SoftfootMeasurementModel::SoftfootMeasurementModel(Orvo::DeviceManager& deviceManager, FrameLoop const& frames)
    : ShaftSoftfootMeasurementModel(deviceManager) {
  UseLaserSpotColumns();
  m_DetectorUpdated = DetectorUpdated.Subscribe([this, &frames](IDevice& device) { OnReport(device, frames.Time()); });
}

void SoftfootMeasurementModel::OnReport(IDevice const& device, double time) {
  bool const isM = device.Type() == UnitType::M;
  Report &own = isM ? m_ReportM : m_ReportS, &other = isM ? m_ReportS : m_ReportM;
  // A change of state is reported too, and so is a reading that has become old.
  if (std::exchange(own.Number, device.ReadingNumber()) == device.ReadingNumber() || AnyIsSilent()) return;
  bool const isPair = other.IsNew && time - other.Time <= other.Time - own.Time;
  own.Time = time;
  own.IsNew = !isPair;
  if (!isPair) return;
  other.IsNew = false;
  PairUpdated();
}

bool SoftfootMeasurementModel::AreFiltersFilled() const {
  auto const isFilled = [](PsdDetectorModel const* detector) {
    if (!detector) return false;
    auto const& data = detector->DataView;
    // Only the vertical value is needed. The filter of another value that is missing would never fill.
    bool const lacksX = detector->MountedLaserType() == LaserType::PointDualAxis && std::isnan(data.Psd0X());
    return data.IsFilterFilled() || (!std::isnan(data.Psd0Y()) && (lacksX || std::isnan(data.InclinometerXY())));
  };
  return isFilled(S()) && isFilled(M());
}

bool SoftfootMeasurementModel::AreUpright(double zero) const {
  constexpr double MaxAngle = 10;  // degrees
  auto const isTurned = [zero](PsdDetectorModel const* detector) {
    return detector && std::abs(std::remainder(detector->DataView.InclinometerXY() - zero, 180)) > MaxAngle;
  };
  return !isTurned(S()) && !isTurned(M());
}

}  // namespace Kavrel::Orvo::Shaft
