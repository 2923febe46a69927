#include "system/settings/DeviceListSettingsVM.h"

#include "devices/bus/catalogue/DetectorDatabase.h"
#include "devices/services/devices/DeviceSuperSystem.h"
#include "foundation/texts/Lexicon.h"

namespace Kavrel::Orvo {

DeviceListSettingsVM::DeviceListSettingsVM(DeviceSuperSystem& devices, Lexicon const& lexicon)
    : SideMenuItemBase("Devices", "Icon.Placeholder", "Settings_Devices"), m_Devices(devices), m_Lexicon(lexicon) {
  devices.DeviceManager.SetAutoAssign(false);
}

void DeviceListSettingsVM::OnEnter() {
  DeviceManager& manager = m_Devices.DeviceManager;
  m_Devices.StartMeasuring();
  manager.Configure(DevicePriority::None, {{.Name = "Device",
                                            .DetectorTypes = DetectorDatabase::TypesFor(ForDeviceSettings),
                                            .Filter = [](IDevice const& device) { return !device.IsDemo(); }}});
  m_DeviceList.reset(new DeviceListWidgetVM(manager, *manager.Slots().front(), m_Lexicon));
  m_DeviceList->SetHideOfflineDevices(true);
  m_DeviceList->SetName(m_Lexicon["Settings_Devices"]);
  m_DeviceList->OnEnter();
  NotifyPropertyChanged("DeviceList");
  manager.SetAutoAssign(false);
  manager.StartDiscovery();
}

void DeviceListSettingsVM::OnExit() {
  SideMenuItemBase::OnExit();
  if (!m_DeviceList) return;
  m_DeviceList->OnExit();
  m_DeviceList.reset();
  NotifyPropertyChanged("DeviceList");
  m_Devices.DeviceManager.StopDiscovery();
  m_Devices.StopMeasuring();
  m_Devices.DeviceManager.SetAutoAssign(true);
}

}  // namespace Kavrel::Orvo
