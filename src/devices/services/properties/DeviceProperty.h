#pragma once

#include "devices/services/properties/ActionPropertyResult.h"
#include "devices/services/properties/Parameter.h"

namespace Kavrel::Orvo {

class Function;

// One property of a device's function as the device last reported it. Its parameters are numbered: control parameters
// hold the state that the application may ask to change, configuration parameters the limits and options. A command
// never changes the state here; the device's next report does.
class DevicePropertyBase {
 public:
  // Adds the property to its function's table.
  DevicePropertyBase(Function& function, std::uint8_t propertyId);
  virtual ~DevicePropertyBase() = default;
  DevicePropertyBase(DevicePropertyBase const&) = delete;

  std::uint8_t PropertyId() const { return m_PropertyId; }
  // The device has this property: it has reported its configuration.
  bool Enabled() const { return m_Enabled; }

  // Applies control values and returns whether one is new. Parameters that this property doesn't have are ignored.
  bool UpdateControl(PropertyUpdate const& update);
  void UpdateConfiguration(PropertyUpdate const& update);
  // Applies a measured value, or its absence, and returns whether it is new.
  virtual bool UpdateData(PropertyValue const*) { return false; }
  // For a lost device: clears control values and measured value.
  void Reset();

  // Of the latest command.
  ActionPropertyResult const& Result() const { return m_Result; }

 protected:
  // Asks the device to take these values for a control parameter, one after the other.
  ActionPropertyResult SetControlValue(std::uint8_t parameterId, std::vector<PropertyValue> const& values);
  ActionPropertyResult SetControlValue(std::uint8_t parameterId, PropertyValue value) {
    return SetControlValue(parameterId, std::vector{std::move(value)});
  }

  ParameterTable Control, Configuration;

 private:
  Function& m_Function;
  std::uint8_t const m_PropertyId;
  bool m_Enabled = false;
  ActionPropertyResult m_Result;
};

// A property with the limits that the device reports.
template <class T>
class DeviceProperty : public DevicePropertyBase {
 public:
  using DevicePropertyBase::DevicePropertyBase;
  Parameter<T> Min{Configuration, Setting::Min};
  Parameter<T> Nominal{Configuration, Setting::Nominal};
  Parameter<T> Max{Configuration, Setting::Max};
};

}  // namespace Kavrel::Orvo
