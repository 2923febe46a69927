#pragma once

#include "devices/services/devices/DeviceManager.h"
#include "persistence/datapoints/DataPoint.h"

namespace Kavrel::Orvo {

// Base of the measurement models that record what the detectors in the program's slots read: one sample for each
// device, with the named properties as its columns.
class StorageMeasurementModelBase : public NotifyPropertyChangedBase {
  Q_OBJECT

 public:
  explicit StorageMeasurementModelBase(Orvo::DeviceManager& deviceManager) : DeviceManager(deviceManager) {}

  // Until Stop, raises "Slots" when the program's slots change.
  virtual void Start();
  virtual void Stop() { m_ConfigurationChanged.Reset(); }
  std::vector<std::unique_ptr<DeviceSlot>> const& Slots() const { return DeviceManager.Slots(); }

  // The device's entry in the part's list, so that it keeps its recorded columns; else a new description.
  DetectorInfo AddProperties(std::vector<DetectorInfo> const& detectors, Detector const& detector) const;
  // One reading of all selected devices; empty without any. Throws for a device that is not a detector with a laser
  // target.
  std::optional<DataPoint> GetValues(std::vector<DetectorInfo> const& detectors) const;

 protected:
  bool HasProperty(QLatin1StringView name) const override { return name == u"Slots"; }

  // Sets the next two for recording laser spots, with their zero offsets and the angle.
  void UseLaserSpotColumns();
  // The properties that are read from each device, in the order of the columns; and its constant properties.
  QStringList DynamicProperties;
  std::function<PropertyCollection(Detector const&)> StaticProperties;

  Orvo::DeviceManager& DeviceManager;

 private:
  Subscription m_ConfigurationChanged;
};

}  // namespace Kavrel::Orvo
