#pragma once

#include <atomic>
#include <optional>

#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/bus/catalogue/PsdMode.h"
#include "devices/bus/messages/PropertyNames.h"
#include "devices/bus/messages/PropertyValue.h"

namespace Kavrel::Orvo {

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
  // Set by the link interface. The device then answers nothing.
  std::atomic<bool> IsOutOfReach = false;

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

  // The detector whose laser this one measures; null for a laser that is always on.
  ISimulatedDetector const* Partner = nullptr;

  // The device keeps its mode and the state of its laser when it is disconnected.
  std::optional<PropertyValue> SetValue(QString const& name, PropertyValue const& value) override {
    if (name == Property::LaserEnable)
      m_IsLaserOn = value.UnboxInt() != 0;
    else if (name == Property::Mode && HasMode())
      m_Mode = static_cast<PsdMode>(value.UnboxInt());
    else
      return std::nullopt;
    return value;
  }

 protected:
  bool SeesLaser() const { return !Partner || Partner->m_IsLaserOn; }
  bool MeasuresX() const { return Identity.LaserType == LaserType::PointDualAxis && HasX(m_Mode); }

 private:
  bool HasMode() const {
    return Identity.EMTY == DetectorTypes::OrvoHol_M || Identity.EMTY == DetectorTypes::OrvoHol_S;
  }

  std::atomic<bool> m_IsLaserOn = true;
  std::atomic<PsdMode> m_Mode = PsdMode::NormalXY;
};

}  // namespace Kavrel::Orvo
