#pragma once

#include "devices/services/devices/DeviceSlot.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// A device in the list from which the user fills a slot.
class DeviceListItemVM : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(QString SerialNumber READ SerialNumber CONSTANT)
  // The icon of its kind, and the name that it is sold by.
  Q_PROPERTY(QString Icon READ Icon CONSTANT)
  Q_PROPERTY(QString DeviceModelString READ DeviceModelString CONSTANT)
  Q_PROPERTY(QString ConnectionStateString READ ConnectionStateString NOTIFY Updated)
  // Shows at a glance whether a selected device is connected, connecting or lost.
  Q_PROPERTY(QString StateIcon READ StateIcon NOTIFY Updated)
  Q_PROPERTY(double BatteryPercentage READ BatteryPercentage NOTIFY Updated)
  Q_PROPERTY(bool ShowBattery READ ShowBattery NOTIFY Updated)
  Q_PROPERTY(bool IsDemo READ IsDemo CONSTANT)
  Q_PROPERTY(bool IsAvailable READ IsAvailable NOTIFY Updated)
  // Another slot has the device.
  Q_PROPERTY(bool IsBlocked READ IsBlocked NOTIFY Updated)
  Q_PROPERTY(bool IsVisible READ IsVisible NOTIFY Updated)
  Q_PROPERTY(bool IsSelected READ IsSelected NOTIFY Updated)
  COMMAND(SelectDeviceCommand, [this] { m_Slot.Toggle(Device); })

 public:
  DeviceListItemVM(IDevice& device, DeviceSlot& slot, Lexicon const& lexicon)
      : Device(device), m_Slot(slot), m_Lexicon(lexicon) {}

  IDevice& Device;

  QString SerialNumber() const { return QString::number(Device.SerialNumber()); }
  QString Icon() const;
  QString DeviceModelString() const;
  DetectorState State() const { return m_IsDisabled ? DetectorState::Offline : Device.State(); }
  QString ConnectionStateString() const { return m_Lexicon["Device_ConnectionState_" + EnumName(State())]; }
  QString StateIcon() const;
  // NaN when the device doesn't report it.
  double BatteryPercentage() const;
  bool ShowBattery() const { return m_IsSelected && State() == DetectorState::Connected && !IsDemo(); }
  bool IsDemo() const { return Device.IsDemo(); }
  bool IsAvailable() const { return IsDemo() || Device.IsTest() || Device.State() != DetectorState::Offline; }
  bool IsBlocked() const { return !m_Slot.CanSelect(Device.SerialNumber()); }
  bool IsVisible() const { return m_IsVisible; }
  void SetIsVisible(bool value) {
    if (std::exchange(m_IsVisible, value) != value) Q_EMIT Updated();
  }

  bool IsSelected() const { return m_IsSelected; }
  void SetIsSelected(bool value);
  // The slot no longer offers the device.
  void SetIsDisabled(bool value);

  void OnEnter() override;
  void OnExit() override;

  Q_SIGNAL void Updated();

 private:
  void FollowBattery();

  DeviceSlot& m_Slot;
  Lexicon const& m_Lexicon;
  bool m_IsVisible = true;
  bool m_IsSelected = false;
  bool m_IsDisabled = false;
  std::array<Subscription, 3> m_Events;
};

// Selected devices first, test devices last, then those that are there, real ones, and the rest by DeviceComparer.
bool IsListedBefore(DeviceListItemVM const& left, DeviceListItemVM const& right);

}  // namespace Kavrel::Orvo
