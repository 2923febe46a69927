#pragma once

#include "programs/service/ServicePage.h"
#include "programs/service/benches/FunctionPanelVM.h"

namespace Kavrel::Orvo::Service {

// Shows all functions of one device.
class DeviceTestBenchVM : public ServicePage {
  Q_OBJECT
  VIEW("Orvo/Service/DeviceTestBench.qml")
  // Empty until a device is selected and configured.
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Panels READ GetPanels CONSTANT)
  NOTIFIED_READONLY(QString, DeviceName)
  COMMAND(SelectDeviceCommand, [this] { SelectDevice(); })

 public:
  using ServicePage::ServicePage;
  void OnEnter() override;
  void OnExit() override;

  ObjectListModel<FunctionPanelVM> Panels;

 private:
  ObjectListModelBase* GetPanels() { return &Panels; }
  void SelectDevice();
  void ShowPanels(IDevice* device);
};

}  // namespace Kavrel::Orvo::Service
