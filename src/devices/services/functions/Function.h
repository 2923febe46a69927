#pragma once

#include "devices/bus/messages/FunctionUpdates.h"
#include "devices/services/properties/DeviceProperty.h"
#include "platform/Event.h"

namespace Kavrel::Orvo {

// Sends control values to a device. Reports, on a later turn of the main thread, whether the device has accepted them.
class IInternalDevice {
 public:
  virtual ~IInternalDevice() = default;
  virtual void Write(DeviceFunction function, PropertyUpdate const& update, std::function<void(bool)> onDone) = 0;
};

// One capability of a device: its PSD, its battery, its laser. Each kind declares its properties and pieces of
// configuration with the numbers that devices know them by; this class stores in them what devices report. Main thread.
class Function {
 public:
  virtual ~Function() = default;
  Function(Function const&) = delete;

  DeviceFunction FunctionIdentifier() const { return m_Identifier; }
  // The device has reported what the function can do. Stays true.
  bool IsConfigured() const { return m_IsConfigured; }
  // The device has reported the function's state; until the connection is lost.
  bool IsInitialized() const { return m_IsInitialized; }

  void UpdateData(PropertyMap<std::uint8_t> const& values);
  // Returns whether anything changed; always true for the first update.
  bool UpdateControl(std::vector<PropertyUpdate> const& updates);
  // Throws when an update lacks a piece of configuration that it should hold.
  void UpdateConfiguration(std::vector<PropertyUpdate> const& updates);
  // For a device that doesn't report its configuration: declares that it has these properties.
  void Enable(std::initializer_list<std::uint8_t> propertyIds);
  // Clears state and values, and returns the ids of all properties.
  std::vector<std::uint8_t> Reset();

  // With the ids of all properties of the update.
  Event<Function&, std::vector<std::uint8_t> const&> DataUpdated, ConfigurationUpdated, ControlUpdated;

 protected:
  // Without an owner, commands are dropped.
  Function(DeviceFunction identifier, IInternalDevice* owner) : m_Identifier(identifier), m_Owner(owner) {}

  // The table for an item of configuration: a value that the device reports once.
  ParameterTable& ConfigurationItem(std::uint8_t propertyId) { return m_ConfigurationItems[propertyId]; }

 private:
  friend DevicePropertyBase;
  DevicePropertyBase* Property(std::uint8_t id) const;  // null when the function lacks it
  void Write(PropertyUpdate const& update, std::function<void(bool)> onDone);

  DeviceFunction const m_Identifier;
  IInternalDevice* const m_Owner;
  std::vector<DevicePropertyBase*> m_Properties;
  std::map<std::uint8_t, ParameterTable> m_ConfigurationItems;
  bool m_IsConfigured = false;
  bool m_IsInitialized = false;
};

// The base class of the functions.
template <DeviceFunction Kind>
class FunctionOf : public Function {
 public:
  static constexpr DeviceFunction Id = Kind;
  explicit FunctionOf(IInternalDevice* owner) : Function(Id, owner) {}
};

}  // namespace Kavrel::Orvo
