#pragma once

#include <optional>

#include "devices/bus/messages/PropertyNames.h"
#include "devices/bus/messages/PropertyValue.h"

namespace Kavrel::Orvo {

enum class DetectorTypes : std::int32_t;

struct DeviceIdentity {
  std::int32_t SerialNumber;
  UnitType Type;
  Orvo::LaserType LaserType;
  DetectorTypes EMTY;
  bool IsTest = false;  // shows what is set, while a demo device moves automatically
};

// A simulated measuring device. It computes every value when it is read, on the thread of its link.
class ISimulatedDevice {
 public:
  explicit ISimulatedDevice(DeviceIdentity const& identity) : Identity(identity) {}
  virtual ~ISimulatedDevice() = default;

  DeviceIdentity const Identity;

  virtual double BatteryPercentage() const = 0;
  virtual double Temperature() const = 0;

  // Empty for a property of which the device has no value of its own.
  virtual std::optional<PropertyValue> GetValue(QString const& /*name*/) { return std::nullopt; }
  // The value that was written; empty when the device does not accept the property.
  virtual std::optional<PropertyValue> SetValue(QString const& name, PropertyValue const& value) = 0;
};

// A device with PSDs and an inclinometer. NaN where a PSD sees no spot, or has no such axis.
class ISimulatedDetector : public ISimulatedDevice {
 public:
  using ISimulatedDevice::ISimulatedDevice;

  virtual int PsdCount() const { return 1; }
  virtual double PSDX(int psd) = 0;
  virtual double PSDY(int psd) = 0;
  virtual double INXY() = 0;  // °

  std::optional<PropertyValue> SetValue(QString const& name, PropertyValue const& value) override {
    return name == Property::LaserEnable ? std::optional(value) : std::nullopt;
  }
};

}  // namespace Kavrel::Orvo
