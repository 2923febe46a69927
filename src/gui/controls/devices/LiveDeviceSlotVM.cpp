#include "gui/controls/devices/LiveDeviceSlotVM.h"

#include "devices/services/devices/DeviceMarketInfo.h"
#include "devices/services/devices/DeviceSnapshot.h"

namespace Kavrel::Orvo {

LiveDeviceSlotVM::LiveDeviceSlotVM(DeviceSlot& slot, LiveDeviceServices const& services, QString const& slotTitle,
                                   LiveDevicePurpose purpose, std::optional<DetectorInfo> deviceInfo)
    : Purpose(purpose),
      m_Slot(slot),
      m_Services(services),
      m_SlotTitle(slotTitle.isEmpty() ? SlotName() : slotTitle),
      m_DeviceInfo(std::move(deviceInfo)),
      m_ViewModels(purpose, ValueItems, services,
                   [this](std::unique_ptr<LiveDeviceVM> deviceVM) { SetDeviceVM(std::move(deviceVM)); }) {
  connect(this, &LiveDeviceSlotVM::CanZoomChanged, this, &LiveDeviceSlotVM::HasMenuChanged);
}

void LiveDeviceSlotVM::OnEnter() {
  ViewModelBase::OnEnter();
  SetContextMenuOpen(false);
  m_SlotEvents.clear();
  m_SlotEvents.push_back(
      m_Slot.DeviceSelected.Subscribe([this](DeviceSlot&, IDevice* device) { OnDeviceSelected(device); }));
  m_SlotEvents.push_back(m_Slot.DeviceConfigured.Subscribe([this](DeviceSlot&, IDevice&) { OnDeviceConfigured(); }));
  // A laser reports its position, flat or upright, only after it is configured.
  m_SlotEvents.push_back(m_Slot.DeviceControlUpdated.Subscribe([this](IDevice&) { UpdateContextMenuItems(); }));
  m_SlotEvents.push_back(m_Slot.DeviceDataUpdated.Subscribe([this](IDevice&, auto const&) { FollowReading(); }));
  OnDeviceSelected(m_Slot.Selected());
}

void LiveDeviceSlotVM::OnExit() {
  m_SlotEvents.clear();
  m_ViewModels.SetSelectedDevice(nullptr);
  SetDeviceVM(nullptr);
  AdditionalContextMenuItems.Clear();
  ViewModelBase::OnExit();
  SetContextMenuOpen(false);
}

void LiveDeviceSlotVM::OnDeviceSelected(IDevice* device) {
  if (device)
    m_DeviceInfo = DeviceSnapshot(*device).CreateDeviceInfo(SlotName());
  else if (m_Selected)
    m_DeviceInfo.reset();
  m_Selected = device;
  Q_EMIT SelectedChanged();
  Q_EMIT DeviceInfoChanged();
  m_ViewModels.SetSelectedDevice(device);
  UpdateContextMenuItems();
  FollowReading();
}

void LiveDeviceSlotVM::OnDeviceConfigured() {
  Q_EMIT SelectedChanged();
  UpdateContextMenuItems();
}

void LiveDeviceSlotVM::SetDeviceVM(std::unique_ptr<LiveDeviceVM> deviceVM) {
  for (auto const* const item : std::exchange(m_DeviceMenuItems, {})) {
    AdditionalContextMenuItems.RemoveAt(AdditionalContextMenuItems.IndexOf(item));
  }
  if (m_DeviceVM) m_DeviceVM->OnExit();
  auto old = std::exchange(m_DeviceVM, std::move(deviceVM));
  if (m_DeviceVM) {
    QJSEngine::setObjectOwnership(m_DeviceVM.get(), QJSEngine::CppOwnership);
    m_DeviceVM->Initialize();
    for (auto& item : m_DeviceVM->CreateContextMenuItems()) {
      m_DeviceMenuItems.push_back(&AdditionalContextMenuItems.Add(std::move(item)));
    }
  } else {
    ValueItems.Clear();
  }
  Q_EMIT DeviceVMChanged();
  if (old) old.release()->deleteLater();  // the view may still hold it
  UpdateContextMenuItems();
}

void LiveDeviceSlotVM::UpdateContextMenuItems() {
  for (auto const& item : AdditionalContextMenuItems) item->SetDevice(m_Selected);
  Q_EMIT HasMenuChanged();
}

QString LiveDeviceSlotVM::DeviceModelName() const {
  return m_DeviceInfo ? DeviceMarketInfo::GetDeviceProductName(*m_DeviceInfo, m_Services.Texts()) : QString();
}

QString LiveDeviceSlotVM::SerialNumber() const {
  bool const isThere = m_DeviceInfo && m_DeviceInfo->Type() != UnitType::NoDevice;
  return isThere ? QString::number(m_DeviceInfo->SerialNumber) : QString();
}

bool LiveDeviceSlotVM::ShouldDisplaySerialNumber() const {
  return !SerialNumber().isEmpty() && !m_DeviceInfo->IsDemo();
}

Operation* LiveDeviceSlotVM::ConfiguredOperation() const {
  return m_Selected && m_Selected->IsConfigured() ? m_Selected->Function<Operation>() : nullptr;
}

bool LiveDeviceSlotVM::CanZero() const {
  auto const* const operation = ConfiguredOperation();
  return operation && operation->Zero.Enabled() && Purpose == LiveDevicePurpose::General && !m_ForceNoZero;
}

bool LiveDeviceSlotVM::CanHalve() const {
  auto const* const operation = ConfiguredOperation();
  return operation && operation->Halve.Enabled() && Purpose == LiveDevicePurpose::General;
}

void LiveDeviceSlotVM::SetForceNoZero(bool value) {
  m_ForceNoZero = value;
  Q_EMIT SelectedChanged();
  Q_EMIT HasMenuChanged();
}

void LiveDeviceSlotVM::TapDevice() {
  if (!m_DeviceVM) return;
  if (m_DeviceVM->HasAction())
    m_DeviceVM->ExecuteAction();
  else
    ToggleContextMenu();
}

bool LiveDeviceSlotVM::HasMenu() const {
  return m_Selected && (CanZero() || CanZoom() || std::ranges::any_of(AdditionalContextMenuItems, [](auto const& item) {
                          return item->IsVisible();
                        }));
}

void LiveDeviceSlotVM::ToggleContextMenu() {
  if (IsZoomed()) return Zoom();
  if (HasMenu()) SetContextMenuOpen(!ContextMenuOpen());
}

void LiveDeviceSlotVM::Zoom() {
  SetIsZoomed(!IsZoomed());
  SetContextMenuOpen(false);
  DeviceExpanded(*this);
}

void LiveDeviceSlotVM::FollowReading() {
  bool const isFresh = HasFreshReading();
  if (std::exchange(m_HadFreshReading, isFresh) != isFresh) RefreshCommands();
}

void LiveDeviceSlotVM::Operate(void (Operation::*command)()) {
  // An old reading is not where the device is now.
  bool const isPossible = command == &Operation::ResetOffsets ? m_Selected != nullptr : HasFreshReading();
  if (auto* const operation = isPossible ? m_Selected->Function<Operation>() : nullptr) (operation->*command)();
  SetContextMenuOpen(false);
}

}  // namespace Kavrel::Orvo
