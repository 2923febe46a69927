#pragma once

#include "devices/services/devices/DetectorInfo.h"
#include "gui/controls/devices/LiveDeviceViewModelService.h"

namespace Kavrel::Orvo {

// A program's slot for a device on the screen: its live picture and values, and what the user can do with them. The
// page that shows it enters and leaves it.
class LiveDeviceSlotVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Controls/LiveDeviceSlot.qml")
  Q_PROPERTY(QString SlotTitle READ SlotTitle CONSTANT)
  // Describes the device, also one that is remembered but not connected.
  Q_PROPERTY(QString DeviceModelName READ DeviceModelName NOTIFY DeviceInfoChanged)
  Q_PROPERTY(QString SerialNumber READ SerialNumber NOTIFY DeviceInfoChanged)
  Q_PROPERTY(bool ShouldDisplaySerialNumber READ ShouldDisplaySerialNumber NOTIFY DeviceInfoChanged)
  Q_PROPERTY(bool SelectedHasValue READ SelectedHasValue NOTIFY SelectedChanged)
  Q_PROPERTY(bool CanZero READ CanZero NOTIFY SelectedChanged)
  Q_PROPERTY(bool CanHalve READ CanHalve NOTIFY SelectedChanged)
  // The menu has an entry.
  Q_PROPERTY(bool HasMenu READ HasMenu NOTIFY HasMenuChanged)
  Q_PROPERTY(Kavrel::Orvo::LiveDeviceVM* DeviceVM READ DeviceVM NOTIFY DeviceVMChanged)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* ValueItems READ GetValueItems CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* AdditionalContextMenuItems READ GetAdditionalContextMenuItems CONSTANT)
  NOTIFIED(bool, CanZoom)
  NOTIFIED(bool, IsZoomed)
  // The page hides the other slots while one is zoomed.
  NOTIFIED(bool, IsInvisible)
  NOTIFIED(bool, ContextMenuOpen)

  COMMAND(LiveDeviceActionCommand, [this] { TapDevice(); })
  COMMAND(ToggleContextMenuCommand, [this] { ToggleContextMenu(); })
  COMMAND(ToggleZoom, [this] { Zoom(); })
  // An old value is neither zeroed nor halved.
  COMMAND(
      ZeroDeviceCommand, [this] { Operate(&Operation::ZeroOffsets); }, [this] { return HasFreshReading(); })
  COMMAND(
      HalveDeviceCommand, [this] { Operate(&Operation::HalveOffsets); }, [this] { return HasFreshReading(); })
  COMMAND(ResetDeviceCommand, [this] { Operate(&Operation::ResetOffsets); })

 public:
  // Without a title it has the name of the slot. `deviceInfo` is shown until a device is selected.
  LiveDeviceSlotVM(DeviceSlot& slot, LiveDeviceServices const& services, QString const& slotTitle = {},
                   LiveDevicePurpose purpose = LiveDevicePurpose::General, std::optional<DetectorInfo> deviceInfo = {});

  LiveDevicePurpose const Purpose;
  QString SlotTitle() const { return m_SlotTitle; }
  QString SlotName() const { return m_Slot.Specification.Name; }

  std::optional<DetectorInfo> const& DeviceInfo() const { return m_DeviceInfo; }
  QString DeviceModelName() const;
  QString SerialNumber() const;
  bool ShouldDisplaySerialNumber() const;

  IDevice* Selected() const { return m_Selected; }
  bool SelectedHasValue() const { return m_Selected != nullptr; }
  LiveDeviceVM* DeviceVM() const { return m_DeviceVM.get(); }

  bool CanZero() const;
  bool CanHalve() const;
  bool HasMenu() const;
  // For pages that zero in their own way.
  void SetForceNoZero(bool value);

  ObjectListModel<ValueItem> ValueItems;
  // Those of the page, then those of the live picture.
  ObjectListModel<ContextMenuItemVM> AdditionalContextMenuItems;

  void OnEnter() override;
  void OnExit() override;

  // The user has zoomed in or out.
  Event<LiveDeviceSlotVM&> DeviceExpanded;

  Q_SIGNAL void SelectedChanged();
  Q_SIGNAL void DeviceInfoChanged();
  Q_SIGNAL void DeviceVMChanged();
  Q_SIGNAL void HasMenuChanged();

 private:
  ObjectListModelBase* GetValueItems() { return &ValueItems; }
  ObjectListModelBase* GetAdditionalContextMenuItems() { return &AdditionalContextMenuItems; }

  void OnDeviceSelected(IDevice* device);
  void OnDeviceConfigured();
  void SetDeviceVM(std::unique_ptr<LiveDeviceVM> deviceVM);
  void UpdateContextMenuItems();
  bool HasFreshReading() const { return m_Selected && m_Selected->HasFreshReading(); }
  void FollowReading();
  Operation* ConfiguredOperation() const;

  void TapDevice();
  void ToggleContextMenu();
  void Zoom();
  void Operate(void (Operation::*command)());

  DeviceSlot& m_Slot;
  LiveDeviceServices const m_Services;
  QString const m_SlotTitle;
  std::optional<DetectorInfo> m_DeviceInfo;
  IDevice* m_Selected = nullptr;
  bool m_ForceNoZero = false;
  bool m_HadFreshReading = false;
  std::unique_ptr<LiveDeviceVM> m_DeviceVM;
  std::vector<ContextMenuItemVM*> m_DeviceMenuItems;  // in the list above
  LiveDeviceViewModelService m_ViewModels;
  std::vector<Subscription> m_SlotEvents;
};

}  // namespace Kavrel::Orvo
