#pragma once

#include "programs/framework/ProgramHost.h"
#include "programs/service/advertising/AdvertisingGraphVM.h"
#include "programs/service/benches/DeviceTestBenchVM.h"
#include "programs/service/benches/TestBenchVM.h"
#include "programs/service/pages/DisplayUnitPages.h"
#include "programs/service/pages/ServiceMenuVM.h"
#include "programs/service/wizard/DetectorCalibrationVM.h"

namespace Kavrel::Orvo::Service {

// The workshop's tools for devices and for the display unit. It has no measurement.
class ServiceProgram : public HostedProgram {
  Q_OBJECT
  VIEW("Orvo/Service/ServiceProgramView.qml")
  Q_PROPERTY(Kavrel::Orvo::VM* CurrentVM READ CurrentVM NOTIFY CurrentVMChanged)

 public:
  // `leMessages` are those of the Bluetooth LE interface. Throws unless the service or the developer mode is on.
  ServiceProgram(ApplicationServices const& services, SharedEvent<MessagePtr const&>& leMessages);

  void Start() override { Fsm.Start(ServiceFSMState::Start); }
  void Exit() override;
  VM* CurrentVM() const { return m_CurrentVM; }

  ApplicationServices const Services;
  ServiceFSM Fsm;
  ServiceMenuVM MenuPage{Services, Fsm};
  DetectorCalibrationVM CalibrationPage{Services, Fsm};
  BatteryCalibrationVM BatteryPage{Services, Fsm};
  PlatformVM PlatformPage{Services, Fsm};
  TestBenchVM TestBenchPage{Services, Fsm};
  AdvertisingGraphVM AdvertisingPage;
  DeviceTestBenchVM DeviceTestBenchPage{Services, Fsm};
  OrvoRudSetupVM SetupPage{Services, Fsm};

  Q_SIGNAL void CurrentVMChanged();

 private:
  void SetUpDevices();
  // Also leaves and enters the page that is shown already.
  void ShowPage(VM* page);

  VM* m_CurrentVM = nullptr;
};

}  // namespace Kavrel::Orvo::Service
