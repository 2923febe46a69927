#include "programs/framework/ProgramSlots.h"

#include "devices/services/devices/DeviceManager.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo {

// 0 when the slot has no pending device.
static std::int32_t PendingDeviceOf(DeviceSlot const& slot, PendingDeviceMap const& pending) {
  auto const found = pending.find(slot.Specification.Name);
  return found != pending.end() ? found->second : 0;
}

void SelectOnlyPendingDevices(DeviceManager& manager, PendingDeviceMap const& pending) {
  // Clear all slots first: a device cannot be selected while it is in another slot.
  for (auto const& slot : manager.Slots()) {
    if (slot->Selected() && slot->Selected()->SerialNumber() != PendingDeviceOf(*slot, pending)) slot->ClearSelected();
  }
  for (auto const& slot : manager.Slots()) slot->Select(PendingDeviceOf(*slot, pending));
}

void SelectIfPending(DeviceSlot& slot, std::vector<std::int32_t> const& discovered, PendingDeviceMap const& pending) {
  std::int32_t const serialNumber = PendingDeviceOf(slot, pending);
  bool const isThere = std::ranges::count(discovered, serialNumber) > 0 &&
                       std::ranges::count(slot.AvailableDevices(), serialNumber, &IDevice::SerialNumber) > 0;
  if (isThere && !slot.Select(serialNumber)) {
    Log::Error("Program", u"Trying to select pending device {0} but failed", serialNumber);
  }
}

void SingleSlotFollower::Start() {
  m_ConfigurationChanged = m_Manager.ConfigurationChanged.Subscribe([this] { FollowSlot(); });
  FollowSlot();
}

void SingleSlotFollower::Stop() {
  m_ConfigurationChanged.Reset();
  m_SlotChanged.Reset();
  m_OnSelected(nullptr);
}

void SingleSlotFollower::FollowSlot() {
  auto const& all = m_Manager.Slots();
  DeviceSlot* const slot = all.empty() ? nullptr : all.front().get();
  m_SlotChanged.Reset();
  if (slot)
    m_SlotChanged = slot->SubscribePropertyChanged("Selected", [this, slot] { m_OnSelected(slot->Selected()); });
  m_OnSelected(slot ? slot->Selected() : nullptr);
}

}  // namespace Kavrel::Orvo
