#pragma once

#include "devices/services/devices/DeviceManager.h"
#include "gui/controls/devices/DeviceListItemVM.h"
#include "gui/framework/ObjectListModel.h"

namespace Kavrel::Orvo {

// The devices that fit a slot, for the user to choose from. A device that disappears stays in the list as offline,
// so that no row moves under the finger.
class DeviceListWidgetVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Controls/DeviceListWidget.qml")
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Devices READ GetDevices CONSTANT)
  // The header; empty hides it.
  NOTIFIED(QString, Name)
  NOTIFIED(bool, HideOfflineDevices)
  NOTIFIED_READONLY(bool, HasBluetooth, true)

 public:
  // Without a name the list has that of the slot. A filter hides devices.
  DeviceListWidgetVM(DeviceManager& deviceManager, DeviceSlot& slot, Lexicon const& lexicon,
                     std::function<bool(IDevice const&)> filterDevices = {}, QString const& slotName = {});

  // While a finger is on the list, no row is added.
  Q_INVOKABLE void SetIsTouched(bool value);

  ObjectListModel<DeviceListItemVM> Devices;
  // Also filters again.
  void Sort();

  Event<DeviceListWidgetVM&, DeviceListItemVM&> DeviceListItemSelected, DeviceListItemDeselected;

  void OnEnter() override;
  void OnExit() override;

 private:
  ObjectListModelBase* GetDevices() { return &Devices; }
  void UpdateDevices();
  int PlaceFor(IDevice const& device) const;
  void OnDeviceSelected();

  DeviceManager& m_DeviceManager;
  DeviceSlot& m_Slot;
  Lexicon const& m_Lexicon;
  std::function<bool(IDevice const&)> const m_FilterDevices;
  bool m_IsEntered = false;
  bool m_IsTouched = false;
  std::array<Subscription, 4> m_Events;
};

// One such list for each slot, on a page, which enters and leaves it, or in a popup. While it is shown, the radio looks
// for devices.
class DeviceListWidgetCollectionVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Controls/DeviceListWidgetCollection.qml")
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* DeviceLists READ GetDeviceLists CONSTANT)

 public:
  // Without slots, and after they were replaced, it lists all current slots. A filter hides devices.
  DeviceListWidgetCollectionVM(DeviceManager& deviceManager, Lexicon const& lexicon,
                               std::vector<DeviceSlot*> deviceSlots = {},
                               std::function<bool(IDevice const&)> filterDevices = {})
      : m_DeviceManager(deviceManager),
        m_Lexicon(lexicon),
        m_Slots(std::move(deviceSlots)),
        m_FilterDevices(std::move(filterDevices)) {}

  ObjectListModel<DeviceListWidgetVM> DeviceLists;

  void OnEnter() override;
  void OnExit() override;

 private:
  ObjectListModelBase* GetDeviceLists() { return &DeviceLists; }
  void MakeLists();
  void OnSlotsReplaced();

  DeviceManager& m_DeviceManager;
  Lexicon const& m_Lexicon;
  std::vector<DeviceSlot*> m_Slots;
  std::function<bool(IDevice const&)> const m_FilterDevices;
  bool m_IsEntered = false;
  Subscription m_SlotsReplaced;
};

class PopupStack;
// Lets the user choose devices in a popup, for these slots or for all.
void ShowDeviceListsInWindow(PopupStack& popups, DeviceManager& deviceManager,
                             std::vector<DeviceSlot*> deviceSlots = {});

}  // namespace Kavrel::Orvo
