#include "gui/controls/devices/DeviceListItemVM.h"

#include "devices/services/devices/DeviceMarketInfo.h"
#include "devices/services/functions/Battery.h"
#include "gui/controls/devices/DeviceComparer.h"

namespace Kavrel::Orvo {

QString DeviceListItemVM::Icon() const { return DeviceMarketInfo::GetDeviceIcon(Device.DeviceModel()); }

QString DeviceListItemVM::DeviceModelString() const {
  return DeviceMarketInfo::GetDeviceProductName(Device, m_Lexicon);
}

QString DeviceListItemVM::StateIcon() const {
  switch (State()) {
    case DetectorState::Connected:
      return "Icon.Ok";
    case DetectorState::Available:
    case DetectorState::Connecting:
      return "Icon.Busy";
    case DetectorState::Offline:
    case DetectorState::Disconnecting:
    case DetectorState::ConnectionFail:
    case DetectorState::PairingRefused:
      break;
  }
  return "Icon.Warning";
}

double DeviceListItemVM::BatteryPercentage() const {
  auto const* const battery = Device.Function<Battery>();
  return battery ? battery->BatteryPercentage() : NoValue;
}

void DeviceListItemVM::SetIsSelected(bool value) {
  if (std::exchange(m_IsSelected, value) != value) Q_EMIT Updated();
}

void DeviceListItemVM::SetIsDisabled(bool value) {
  if (std::exchange(m_IsDisabled, value) != value) Q_EMIT Updated();
}

void DeviceListItemVM::OnEnter() {
  m_Events[0] = Device.StateChanged.Subscribe([this](IDevice&) { Q_EMIT Updated(); });
  m_Events[1] = Device.Configured.Subscribe([this](IDevice&) { FollowBattery(); });
  FollowBattery();
}

void DeviceListItemVM::OnExit() { m_Events = {}; }

void DeviceListItemVM::FollowBattery() {
  if (auto* const battery = Device.Function<Battery>()) {
    m_Events[2] = battery->DataUpdated.Subscribe([this](auto&, auto&) { Q_EMIT Updated(); });
  }
  Q_EMIT Updated();
}

bool IsListedBefore(DeviceListItemVM const& left, DeviceListItemVM const& right) {
  auto const rank = [](DeviceListItemVM const& row) {
    return std::tuple(!row.IsSelected(), row.Device.IsTest(), !row.IsAvailable(), row.IsDemo());
  };
  auto const order = rank(left) <=> rank(right);
  return order != 0 ? order < 0 : DeviceComparer().Compare(left.Device, right.Device) < 0;
}

}  // namespace Kavrel::Orvo
