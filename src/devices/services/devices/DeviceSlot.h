#pragma once

#include "devices/services/devices/DeviceBehaviour.h"

namespace Kavrel::Orvo {

class DeviceManager;

// Describes a device slot that a program needs. Its functions are called until the next program declares its own slots,
// so they must not refer to the program.
struct DeviceSpecification {
  // Such as "M" or "Laser". Slots of the same name may hold the same device.
  QString Name;
  std::vector<Orvo::DetectorTypes> DetectorTypes;
  // Accepts test devices, too.
  bool IncludeTest = false;
  DeviceBehaviour Behaviour{};
  // Replaces the rule about test devices.
  std::function<bool(IDevice const&)> Filter{};
  // Only compared: simulated devices always match.
  bool IncludeDemo = false;

  bool Match(IDevice const& device) const;
  // For the same devices. Equals also compares whether test and simulated devices are included.
  bool operator==(DeviceSpecification const& other) const {
    return Name == other.Name && DetectorTypes == other.DetectorTypes;
  }
  bool Equals(DeviceSpecification const& other) const {
    return *this == other && IncludeTest == other.IncludeTest && IncludeDemo == other.IncludeDemo;
  }
};

// A program's slot for one device: offers the devices that fit, holds the chosen one and passes on its events. Events
// of one change come in this order: the old device is deselected, while it still is Selected, then the new one
// selected.
class DeviceSlot : public NotifyPropertyChangedBase {
  Q_OBJECT

 public:
  DeviceSlot(DeviceSpecification specification, DeviceManager& deviceManager)
      : Specification(std::move(specification)), m_DeviceManager(deviceManager) {}

  DeviceSpecification const Specification;
  // Slots for the same devices are equal.
  bool operator==(DeviceSlot const& other) const {
    return Specification == other.Specification && &m_DeviceManager == &other.m_DeviceManager;
  }
  // A program that uses fewer slots than it has declared disables the rest; discovery then does not wait for them.
  bool IsEnabled = true;

  // Null for an empty slot. Changes are announced as "Selected".
  IDevice* Selected() const { return m_Selected; }
  // Leaves the slot as it is when CanSelect refuses the device.
  void SetSelected(IDevice* device);
  void ClearSelected() { SetSelected(nullptr); }
  // For a tap on the device in a list: selects it, or takes it out if it is selected. One that has come by itself in
  // the last 2 s stays: the user has meant to select it.
  void Toggle(IDevice& device);
  // Selects the available device with that serial number. Returns whether it is selected now.
  bool Select(std::int32_t serialNumber);
  // False for a device that a slot of another name holds.
  bool CanSelect(std::int32_t serialNumber) const;
  // The devices that the slot may take. Changes are announced as "AvailableDevices".
  std::vector<IDevice*> AvailableDevices() const;

  void NotifyAvailableDevicesUpdated(std::vector<std::int32_t> const& serialNumbers);

  Event<DeviceSlot&, IDevice*> DeviceSelected;                    // null: the slot is empty now
  Event<DeviceSlot&, IDevice&, IDevice const*> DeviceDeselected;  // with the one that takes its place, or null
  // Also raised when the device is deselected.
  Event<DeviceSlot&, IDevice&> DeviceStateChanged;
  Event<DeviceSlot&, IDevice&> DeviceConfigured;
  Event<IDevice&, UpdatedValues const&> DeviceDataUpdated;
  Event<IDevice&> DeviceControlUpdated;
  Event<DeviceSlot&> AvailableDevicesUpdated;
  // With the serial numbers.
  Event<DeviceSlot&, std::vector<std::int32_t> const&> NewDevicesDiscovered;

 protected:
  bool HasProperty(QLatin1StringView name) const override { return name == u"Selected" || name == u"AvailableDevices"; }

 private:
  void Replace(IDevice* device, double keptUntil);

  DeviceManager& m_DeviceManager;
  IDevice* m_Selected = nullptr;
  double m_KeptUntil = 0;  // by Toggle
  std::vector<Subscription> m_DeviceEvents;
};

}  // namespace Kavrel::Orvo
