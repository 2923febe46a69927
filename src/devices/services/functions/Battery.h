#pragma once

#include "devices/services/functions/Function.h"
#include "devices/services/properties/ValueProperties.h"

namespace Kavrel::Orvo {

class Battery : public FunctionOf<DeviceFunction::Battery> {
 public:
  struct Property {
    enum : std::uint8_t { State = 1, Voltage = 2, Current = 3, Capacity = 4, StateOfCharge = 5, AdapterVoltage = 6 };
  };
  enum Status : std::int32_t { Ok = 0, Charging = 1, NoBattery = 2, TemperatureWarning = 4, SafetyTimer = 8 };
  static constexpr double BatteryWarningThreshold = 16;  // percent

  using FunctionOf::FunctionOf;

  StatusProperty<Status> State{*this, Property::State};
  DoubleValueProperty Voltage{*this, Property::Voltage};
  DoubleValueProperty Current{*this, Property::Current};
  IntValueProperty Capacity{*this, Property::Capacity};
  IntValueProperty StateOfCharge{*this, Property::StateOfCharge};
  IntValueProperty AdapterVoltage{*this, Property::AdapterVoltage};

  bool IsCharging() const { return State.Status() & Charging; }
  double BatteryPercentage() const { return StateOfCharge.Value() < 0 ? NoValue : StateOfCharge.Value(); }
  bool HasLowBattery() const { return BatteryPercentage() <= BatteryWarningThreshold && !IsCharging(); }
};

}  // namespace Kavrel::Orvo
