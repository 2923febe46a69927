#include "devices/services/devices/LaserSettingsService.h"

#include "foundation/Log.h"

namespace Kavrel::Orvo {
namespace {

// The laser switches to and from its other views on its own.
constexpr std::array SelectableViews = {DeviceView::LaserTilt, DeviceView::LaserTiltLowRes, DeviceView::LaserTiltRing,
                                        DeviceView::LaserSystemInfo, DeviceView::LaserConfig};

}  // namespace

LaserSettingsService::LaserSettingsService(DeviceManager& deviceManager, ILaserSettingsStorage& storage)
    : Storage(storage),
      m_DeviceManager(deviceManager),
      m_DeviceConfigured(
          deviceManager.DeviceConfigured.Subscribe([this](IDevice& device) { OnDeviceConfigured(device); })) {
  for (auto* const laser : ConnectedLasers()) OnDeviceConfigured(*laser);
}

std::vector<IDevice*> LaserSettingsService::ConnectedLasers() const {
  auto devices = m_DeviceManager.ConnectedDevices();
  std::erase_if(devices, [](IDevice* device) { return device->Type() != UnitType::Laser || !device->IsConfigured(); });
  return devices;
}

void LaserSettingsService::OnDeviceConfigured(IDevice& device) {
  if (device.Type() != UnitType::Laser || device.State() != DetectorState::Connected) return;
  auto const serialNumber = device.SerialNumber();
  auto const settings = Storage.GetLaserSettings();
  if (auto* const node = device.Function<Node>()) {
    Log::Debug(MODULE, u"Setting warning enabled for laser {0} to shake: {1} & temp: {2}", serialNumber,
               settings.ShakeWarningEnabled, settings.TempWarningEnabled);
    node->SetWarningsEnabled(settings.ShakeWarningEnabled, settings.TempWarningEnabled);
  }
  SetFilterLevel(device, settings.FilterLevel);
  SetDeviceView(device, settings.DeviceView);

  auto& followed = m_Lasers[serialNumber] = {};
  if (auto* const view = device.Function<View>()) {
    if (view->IsInitialized()) followed.View = view->ViewId.Value();
    followed.ControlUpdated = view->ControlUpdated.Subscribe(
        [this, serialNumber, view](auto&, auto&) { OnViewReported(serialNumber, *view); });
  }
  followed.StateChanged = device.StateChanged.Subscribe([this, serialNumber](IDevice& laser) {
    if (laser.State() == DetectorState::Connected || laser.State() == DetectorState::Connecting) return;
    Log::Debug(MODULE, u"Device {0} disconnected", serialNumber);
    m_Lasers.erase(serialNumber);
  });
}

void LaserSettingsService::OnViewReported(std::int32_t serialNumber, View const& function) {
  auto const view = function.ViewId.Value();
  auto const last = std::exchange(m_Lasers[serialNumber].View, view);
  // A laser that reports its old view, or one that was set before, is only slower than the others.
  if (!last || *last == view || view == Storage.GetLaserSettings().DeviceView || function.ViewId.Result().IsPending())
    return;
  if (std::ranges::find(SelectableViews, view) == SelectableViews.end()) return;
  Store(&LaserSettings::DeviceView, view);
  // Only the other lasers are set: on this one the user may already have chosen the next view.
  for (auto* const laser : ConnectedLasers()) {
    if (laser->SerialNumber() != serialNumber) SetDeviceView(*laser, view);
  }
}

void LaserSettingsService::SetShakeWarnings(bool isEnabled) {
  SetWarnings(isEnabled ? &Node::EnableShakeWarning : &Node::DisableShakeWarning, &LaserSettings::ShakeWarningEnabled,
              isEnabled, SetShakeWarningFailed);
}

void LaserSettingsService::SetTempWarnings(bool isEnabled) {
  SetWarnings(isEnabled ? &Node::EnableTemperatureWarning : &Node::DisableTemperatureWarning,
              &LaserSettings::TempWarningEnabled, isEnabled, SetTempWarningFailed);
}

void LaserSettingsService::SetWarnings(ActionPropertyResult (Node::*command)(), bool LaserSettings::*setting,
                                       bool isEnabled, Event<std::int32_t, bool> const& failed) {
  for (auto* const laser : ConnectedLasers()) {
    if (auto* const node = laser->Function<Node>()) {
      StoreWhenTaken((node->*command)(), *laser, setting, isEnabled, failed);
    }
  }
}

void LaserSettingsService::SetFilterLevels(DeviceFilter filter) {
  for (auto* const laser : ConnectedLasers()) SetFilterLevel(*laser, filter);
}

void LaserSettingsService::SetDeviceView(DeviceView view) {
  for (auto* const laser : ConnectedLasers()) SetDeviceView(*laser, view);
}

void LaserSettingsService::SetFilterLevel(IDevice& laser, DeviceFilter filter) {
  auto* const operation = laser.Function<Operation>();
  if (!operation) return;
  Log::Debug(MODULE, u"Setting filter for laser with serial {0} to {1}", laser.SerialNumber(),
             static_cast<int>(filter));
  StoreWhenTaken(operation->Filter.Set(filter), laser, &LaserSettings::FilterLevel, filter, SetFilterLevelFailed);
}

void LaserSettingsService::SetDeviceView(IDevice& laser, DeviceView view) {
  auto* const function = laser.Function<View>();
  if (!function) return;
  Log::Debug(MODULE, u"Setting device view for laser with serial {0} to {1}", laser.SerialNumber(),
             static_cast<int>(view));
  StoreWhenTaken(function->ViewId.Set(view), laser, &LaserSettings::DeviceView, view, SetDeviceViewFailed);
}

template <class T>
void LaserSettingsService::Store(T LaserSettings::*setting, T value) {
  auto settings = Storage.GetLaserSettings();
  settings.*setting = value;
  Storage.SetLaserSettings(settings);
}

template <class T>
void LaserSettingsService::StoreWhenTaken(ActionPropertyResult result, IDevice const& laser, T LaserSettings::*setting,
                                          T value, Event<std::int32_t, T> const& failed) {
  auto const ifAlive = [life = std::weak_ptr(m_Life)](auto action) {
    return [=] {
      if (!life.expired()) action();
    };
  };
  result.OnSuccess(ifAlive([=, this] { Store(setting, value); }));
  result.OnFailure(ifAlive([=, &failed, serialNumber = laser.SerialNumber()] { failed(serialNumber, value); }));
}

}  // namespace Kavrel::Orvo
