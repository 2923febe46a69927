#include "programs/service/benches/DeviceTestBenchVM.h"

#include "devices/services/devices/DeviceManager.h"
#include "devices/services/devices/DeviceMarketInfo.h"
#include "gui/controls/devices/DeviceListWidgetVM.h"
#include "gui/dialogs/Dialogs.h"
#include "programs/service/ServiceSlots.h"

namespace Kavrel::Orvo::Service {

void DeviceTestBenchVM::OnEnter() {
  DeviceManager& manager = Services.DeviceManager;
  WhileShown(manager.DeviceConfigured, [this](IDevice& device) { ShowPanels(&device); });
  WhileShown(manager.DeviceDeselected, [this](DeviceSlot&, IDevice&) { ShowPanels(nullptr); });
  manager.Configure(DevicePriority::None, {ServiceSlots::ForBench("Device", Services.IsTestDevicesEnabled)});
}

void DeviceTestBenchVM::OnExit() {
  Services.DeviceManager.Slots().front()->ClearSelected();
  ServicePage::OnExit();
}

void DeviceTestBenchVM::ShowPanels(IDevice* device) {
  for (auto const& panel : Panels) panel->OnExit();
  Panels.Reset(device ? MakeFunctionPanels(*device, Services.Lexicon)
                      : std::vector<std::unique_ptr<FunctionPanelVM>>());
  for (auto const& panel : Panels) panel->OnEnter();
  if (!device) return SetDeviceName({});
  SetDeviceName(DeviceMarketInfo::GetDeviceProductName(*device, Services.Lexicon) + ' ' +
                QString::number(device->SerialNumber()));
}

void DeviceTestBenchVM::SelectDevice() { ShowDeviceListsInWindow(Services.Dialogs.Popups, Services.DeviceManager); }

}  // namespace Kavrel::Orvo::Service
