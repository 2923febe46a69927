#include "gui/controls/devices/DeviceListWidgetVM.h"

#include "gui/dialogs/popups/PopupStack.h"

namespace Kavrel::Orvo {

DeviceListWidgetVM::DeviceListWidgetVM(DeviceManager& deviceManager, DeviceSlot& slot, Lexicon const& lexicon,
                                       std::function<bool(IDevice const&)> filterDevices, QString const& slotName)
    : m_Name(slotName.isEmpty() ? slot.Specification.Name : slotName),
      m_DeviceManager(deviceManager),
      m_Slot(slot),
      m_Lexicon(lexicon),
      m_FilterDevices(std::move(filterDevices)) {
  UpdateDevices();
}

void DeviceListWidgetVM::OnEnter() {
  m_IsEntered = true;
  m_Events = {m_DeviceManager.DeviceSelected.Subscribe([this](DeviceSlot&, IDevice*) {
                for (auto const& row : Devices) Q_EMIT row->Updated();  // it may be blocked now, or free
              }),
              m_Slot.AvailableDevicesUpdated.Subscribe([this](DeviceSlot&) { UpdateDevices(); }),
              m_Slot.DeviceSelected.Subscribe([this](DeviceSlot&, IDevice*) { OnDeviceSelected(); }),
              m_DeviceManager.Frames().Frame.Subscribe([this] { SetHasBluetooth(m_DeviceManager.CanFindDevices()); })};
  for (auto const& row : Devices) row->OnEnter();
  UpdateDevices();
  OnDeviceSelected();
  Sort();
}

void DeviceListWidgetVM::OnExit() {
  m_IsEntered = m_IsTouched = false;
  m_Events = {};
  for (auto const& row : Devices) row->OnExit();
}

// The tap that ends the touch comes first: a second tap must not choose the row that has just appeared.
void DeviceListWidgetVM::SetIsTouched(bool value) {
  if (std::exchange(m_IsTouched, value) && !value)
    QMetaObject::invokeMethod(
        this, [this] { UpdateDevices(); }, Qt::QueuedConnection);
}

// A real device that appears is not hidden below the simulated ones. Nothing else is sorted, so that rows stay in
// place.
int DeviceListWidgetVM::PlaceFor(IDevice const& device) const {
  auto const isReal = [](IDevice const& one) { return !one.IsDemo() && !one.IsTest(); };
  if (!isReal(device)) return Devices.Count();
  auto const first = std::find_if(Devices.begin(), Devices.end(),
                                  [&](auto const& row) { return !isReal(row->Device) && !row->IsSelected(); });
  return static_cast<int>(first - Devices.begin());
}

void DeviceListWidgetVM::UpdateDevices() {
  if (m_IsTouched) return;
  auto const available = m_Slot.AvailableDevices();
  auto const rowOf = [this](IDevice const* device) {
    return std::ranges::find_if(Devices, [device](auto const& row) { return &row->Device == device; });
  };
  bool const isFirst = Devices.Count() == 0;
  for (IDevice* const device : available) {
    if (rowOf(device) != Devices.end()) continue;
    auto& row = Devices.Insert(PlaceFor(*device), std::make_unique<DeviceListItemVM>(*device, m_Slot, m_Lexicon));
    row.SetIsVisible(!m_FilterDevices || m_FilterDevices(*device));
    row.SetIsSelected(device == m_Slot.Selected());
    if (m_IsEntered) row.OnEnter();
  }
  for (auto const& row : Devices) row->SetIsDisabled(std::ranges::find(available, &row->Device) == available.end());
  if (isFirst) Sort();
}

void DeviceListWidgetVM::OnDeviceSelected() {
  for (auto const& row : Devices) {
    bool const isSelected = &row->Device == m_Slot.Selected();
    if (isSelected)
      DeviceListItemSelected(*this, *row);
    else if (row->IsSelected())
      DeviceListItemDeselected(*this, *row);
    row->SetIsSelected(isSelected);
  }
}

void DeviceListWidgetVM::Sort() {
  for (auto const& row : Devices) row->SetIsVisible(!m_FilterDevices || m_FilterDevices(row->Device));
  Devices.Sort([](auto const& left, auto const& right) { return IsListedBefore(*left, *right); });
}

void DeviceListWidgetCollectionVM::OnEnter() {
  m_IsEntered = true;
  m_SlotsReplaced = m_DeviceManager.ConfigurationChanged.Subscribe([this] { OnSlotsReplaced(); });
  if (DeviceLists.Count() == 0) MakeLists();
  m_DeviceManager.StartListing();
  for (auto const& list : DeviceLists) list->OnEnter();
}

// Keep the lists: their views are destroyed later.
void DeviceListWidgetCollectionVM::OnExit() {
  m_IsEntered = false;
  m_DeviceManager.StopListing();
  for (auto const& list : DeviceLists) list->OnExit();
}

// The old slots are about to be destroyed, so their lists must not wait for the next OnEnter.
void DeviceListWidgetCollectionVM::OnSlotsReplaced() {
  m_Slots.clear();
  for (auto const& list : DeviceLists) {
    list->OnExit();
    list->Devices.Clear();
  }
  DeviceLists.Clear();
  if (!m_IsEntered) return;
  MakeLists();
  for (auto const& list : DeviceLists) list->OnEnter();
}

void DeviceListWidgetCollectionVM::MakeLists() {
  auto deviceSlots = m_Slots;
  if (deviceSlots.empty()) {
    for (auto const& slot : m_DeviceManager.Slots()) deviceSlots.push_back(slot.get());
  }
  for (DeviceSlot* const slot : deviceSlots) {
    QString const& name = slot->Specification.Name;
    DeviceLists.Add(std::make_unique<DeviceListWidgetVM>(m_DeviceManager, *slot, m_Lexicon, m_FilterDevices,
                                                         name.isEmpty() ? name : m_Lexicon["DeviceSlot_Name_" + name]));
  }
}

void ShowDeviceListsInWindow(PopupStack& popups, DeviceManager& deviceManager, std::vector<DeviceSlot*> deviceSlots) {
  auto lists = std::make_unique<DeviceListWidgetCollectionVM>(deviceManager, popups.Texts, std::move(deviceSlots));
  auto* const shown = lists.get();
  popups.Show(std::move(lists), [shown] { shown->OnExit(); });
  shown->OnEnter();
}

}  // namespace Kavrel::Orvo
