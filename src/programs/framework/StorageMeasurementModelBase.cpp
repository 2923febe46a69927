#include "programs/framework/StorageMeasurementModelBase.h"

#include "devices/bus/messages/PropertyNames.h"
#include "devices/services/detectors/PsdDetectorModel.h"

namespace Kavrel::Orvo {

void StorageMeasurementModelBase::Start() {
  m_ConfigurationChanged = DeviceManager.ConfigurationChanged.Subscribe([this] { NotifyPropertyChanged("Slots"); });
}

void StorageMeasurementModelBase::UseLaserSpotColumns() {
  DynamicProperties = {Property::Psd0Y,       Property::Psd0X,      Property::IncXY, Property::BatteryPercentage,
                       Property::OffsetPsd0V, Property::OffsetPsd0H};
  StaticProperties = [](Detector const& detector) {
    PropertyCollection facts{{Property::Type, detector.Type()}, {Property::LaserType, detector.LaserType()}};
    if (auto const* const psd = dynamic_cast<PsdDetectorModel const*>(&detector)) {
      facts.Set(Property::PsdFixtureOffset, psd->PsdFixtureOffset());
    }
    return facts;
  };
}

DetectorInfo StorageMeasurementModelBase::AddProperties(std::vector<DetectorInfo> const& detectors,
                                                        Detector const& detector) const {
  auto const known = std::ranges::find(detectors, detector.SerialNumber(), &DetectorInfo::SerialNumber);
  if (known != detectors.end()) return *known;
  return {.SerialNumber = detector.SerialNumber(),
          .EMTY = static_cast<std::int32_t>(detector.DeviceModel()),
          .StaticProperties = StaticProperties ? StaticProperties(detector) : PropertyCollection(),
          .DynamicProperties = DynamicProperties};
}

std::optional<DataPoint> StorageMeasurementModelBase::GetValues(std::vector<DetectorInfo> const& detectors) const {
  std::optional<DataPoint> point;
  for (auto const& slot : Slots()) {
    if (!slot->Selected()) continue;
    auto const* const detector = dynamic_cast<PsdDetectorModel const*>(slot->Selected());
    if (!detector) throw std::invalid_argument("Only detectors with a laser target can be recorded.");
    DataSample sample{AddProperties(detectors, *detector), {}};
    auto const& values = detector->DataView.DoubleProperties();
    for (QString const& name : sample.Detector.DynamicProperties) {
      if (auto const value = values.find(name); value != values.end()) {
        sample.Data.emplace_back(name, detector->HasOldReading() ? NAN : *value);
      } else if (PropertyValue const* const fact = sample.Detector.StaticProperties.Get(name)) {
        sample.Data.emplace_back(name, fact->UnboxDouble());
      }
    }
    if (!point) point.emplace();
    point->Samples.push_back(std::move(sample));
  }
  return point;
}

}  // namespace Kavrel::Orvo
