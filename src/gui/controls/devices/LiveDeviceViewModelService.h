#pragma once

#include "gui/controls/devices/LiveDeviceVM.h"

namespace Kavrel::Orvo {

enum class LiveDevicePurpose : std::int32_t { General = 0, Laser = 1, BoreCenter = 2 };

// Chooses the live picture for the device in a slot. A laser that is turned gets another one, and a device may need to
// be connected first.
class LiveDeviceViewModelService {
 public:
  // `changed` takes each new view model, still to be initialised.
  LiveDeviceViewModelService(LiveDevicePurpose purpose, ObjectListModel<ValueItem>& valueItems,
                             LiveDeviceServices const& services,
                             std::function<void(std::unique_ptr<LiveDeviceVM>)> changed)
      : m_Purpose(purpose), m_ValueItems(valueItems), m_Services(services), m_Changed(std::move(changed)) {}

  // Null for an empty slot. The same device again gets a new view model. Throws for a detector without a known kind of
  // laser.
  void SetSelectedDevice(IDevice* device);

 private:
  using Maker = std::unique_ptr<LiveDeviceVM> (*)(IDevice*, ObjectListModel<ValueItem>&, LiveDeviceServices const&);
  template <class Kind>
  static std::unique_ptr<LiveDeviceVM> Make(IDevice* device, ObjectListModel<ValueItem>& valueItems,
                                            LiveDeviceServices const& services) {
    return std::make_unique<Kind>(device, valueItems, services);
  }

  Maker Choose() const;
  Maker ChooseForDetector() const;
  void Update();
  void Publish(Maker chosen);

  LiveDevicePurpose const m_Purpose;
  ObjectListModel<ValueItem>& m_ValueItems;
  LiveDeviceServices const m_Services;
  std::function<void(std::unique_ptr<LiveDeviceVM>)> const m_Changed;
  IDevice* m_SelectedDevice = nullptr;
  Maker m_Chosen = nullptr;
  std::array<Subscription, 2> m_DeviceEvents;
};

}  // namespace Kavrel::Orvo
