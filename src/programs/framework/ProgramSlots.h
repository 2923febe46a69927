#pragma once

#include <QString>
#include <map>
#include <vector>

#include "platform/Event.h"

namespace Kavrel::Orvo {

class DeviceManager;
class DeviceSlot;
class IDevice;

// The devices that a measurement waits for: serial numbers by slot name.
using PendingDeviceMap = std::map<QString, std::int32_t>;

// New slots take over the devices of the previous ones, but recorded values belong to their own devices. Removes every
// other device, and selects the pending ones that are available.
void SelectOnlyPendingDevices(DeviceManager& manager, PendingDeviceMap const& pending);
// Selects the slot's pending device when it is among those just discovered.
void SelectIfPending(DeviceSlot& slot, std::vector<std::int32_t> const& discovered, PendingDeviceMap const& pending);

// Follows the device in the only slot of a program, also when the slots are declared anew.
class SingleSlotFollower {
 public:
  // `onSelected` gets null while the slot is empty, and on Stop.
  SingleSlotFollower(DeviceManager& manager, std::function<void(IDevice*)> onSelected)
      : m_Manager(manager), m_OnSelected(std::move(onSelected)) {}

  void Start();
  void Stop();

 private:
  void FollowSlot();

  DeviceManager& m_Manager;
  std::function<void(IDevice*)> const m_OnSelected;
  Subscription m_ConfigurationChanged, m_SlotChanged;
};

}  // namespace Kavrel::Orvo
