#include "programs/service/ServiceProgram.h"

#include "devices/services/devices/DeviceSuperSystem.h"
#include "gui/framework/Frame.h"
#include "persistence/session/SessionManager.h"
#include "programs/service/ServiceSlots.h"

namespace Kavrel::Orvo::Service {

ServiceProgram::ServiceProgram(ApplicationServices const& services, SharedEvent<MessagePtr const&>& leMessages)
    : Services(services), AdvertisingPage(Services, Fsm, leMessages) {
  if (!services.Sessions.IsService() && !services.Sessions.IsDeveloperMode())
    throw std::runtime_error("The service program needs the service mode");

  using S = ServiceFSMState;
  Fsm.In(S::Start).OnEntry([this] { SetUpDevices(); });
  std::pair<S, VM*> const pages[] = {{S::Start, &MenuPage},
                                     {S::Main, &MenuPage},
                                     {S::Platform, &PlatformPage},
                                     {S::DetectorCalibration, &CalibrationPage},
                                     {S::BatteryCalibration, &BatteryPage},
                                     {S::TestBench, &TestBenchPage},
                                     {S::AdvertisingGraph, &AdvertisingPage},
                                     {S::DeviceTestBench, &DeviceTestBenchPage},
                                     {S::OrvoRudSetup, &SetupPage}};
  for (auto const& [state, page] : pages) Fsm.In(state).OnEntry([this, shown = page] { ShowPage(shown); });

  using Step = DetectorCalibrationViewState;
  for (auto const& [state, step] :
       {std::pair(S::StartDetector, Step::List), std::pair(S::Information, Step::Information),
        std::pair(S::SerialNumber, Step::SerialNumber), std::pair(S::Calibration, Step::Calibration)}) {
    Fsm.In(state).OnEntry([this, shown = step] { CalibrationPage.SetSubViewState(shown); });
  }

  Fsm.In(S::Exit).OnEntry([this] {
    Exit();
    Services.Sessions.StartProgram(ProgramType::MainMenu);
  });
}

void ServiceProgram::SetUpDevices() {
  Services.DeviceManager.SetAutoAssign(false);
  Services.DeviceManager.Configure(DevicePriority::None, {ServiceSlots::ForWizard()});
  Services.DeviceSuperSystem.StartMeasuring();
}

void ServiceProgram::ShowPage(VM* page) {
  if (m_CurrentVM) m_CurrentVM->OnExit();
  Services.Frame.Focus.ClearFocus();
  if (page) page->OnEnter();
  SetField(m_CurrentVM, page, "CurrentVM");
}

void ServiceProgram::Exit() {
  ShowPage(nullptr);
  Services.DeviceSuperSystem.StopMeasuring();
}

}  // namespace Kavrel::Orvo::Service
