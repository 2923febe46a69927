#pragma once

#include "devices/services/detectors/Detector.h"
#include "devices/services/messages/MessageProxy.h"
#include "foundation/units/UnitAndResolutionHandler.h"

namespace Kavrel::Orvo {

// A device that speaks the function protocol, such as a laser or a level. It reports which functions it has, what each
// can do and in which state it is, and only then counts as configured. It does its own filtering, zeroing and halving.
class DeviceModel : public Detector {
 public:
  DeviceModel(std::int32_t serialNumber, UnitType type, IMessageProxy& proxy, UnitAndResolutionHandler const& units)
      : Detector(serialNumber, type), m_Proxy(proxy), m_Units(units) {}

  double BatteryPercentage() const override;
  bool IsCharging() const override;

  // Devices report their charge only when it changes.
  void TakeOver(Detector const& previous) override { m_LastCharge = previous.BatteryPercentage(); }

  bool IsInitialized() const override { return m_IsInitialized; }

  // Writes the level to the device, also when it has not changed.
  void SetFilterLevel(int level) override;
  // Lets the device's own display follow the user's units.
  void WriteSystemSettings();

  using Detector::UpdateProperties;
  void UpdateProperties(ReadR const& reply) override;
  void Write(DeviceFunction function, PropertyUpdate const& update, std::function<void(bool)> onDone) override;

 private:
  void OnStateChanged() override;
  void Configure(std::vector<FunctionPropertyUpdate> const& configuration);
  void AddFunctions(std::vector<DeviceFunction> const& functions);
  bool IsEach(bool (Orvo::Function::*state)() const) const;
  void WriteFilterSettings();

  IMessageProxy& m_Proxy;
  UnitAndResolutionHandler const& m_Units;
  // Since the device was connected: it has reported something, an angle, and the state of each function.
  bool m_HasTold = false, m_HasAngles = false, m_IsInitialized = false;
  double m_LastCharge = NoValue;
  Subscription m_Percentage, m_Charging;
};

}  // namespace Kavrel::Orvo
