#include "programs/service/ServiceFSM.h"

namespace Kavrel::Orvo::Service {

ServiceFSM::ServiceFSM() : PageStateMachine("ServiceFSM") {
  using S = ServiceFSMState;
  using E = ServiceFSMEvent;
  In(S::Running)
      .Contains({S::Start, S::Main, S::Platform, S::DetectorCalibration, S::BatteryCalibration, S::TestBench,
                 S::AdvertisingGraph, S::DeviceTestBench, S::OrvoRudSetup});
  In(S::Running).On(E::BatteryCalibrate).GoTo(S::BatteryCalibration);
  In(S::Running).On(E::DetectorCalibrate).GoTo(S::DetectorCalibration);
  In(S::Running).On(E::StartPlatform).GoTo(S::Platform);
  In(S::Running).On(E::Main).GoTo(S::Main);
  In(S::Running).On(E::Home).GoTo(S::Exit);
  In(S::Running).On(E::TestBench).GoTo(S::TestBench);
  In(S::Running).On(E::AdvertisingGraph).GoTo(S::AdvertisingGraph);
  In(S::Running).On(E::DeviceTestBench).GoTo(S::DeviceTestBench);
  In(S::Running).On(E::OrvoRudSetup).GoTo(S::OrvoRudSetup);

  In(S::DetectorCalibration).Contains({S::StartDetector, S::Information, S::SerialNumber, S::Calibration});
  In(S::StartDetector).On(E::Back).GoTo(S::StartDetector);
  for (auto const& [step, next] :
       {std::pair(S::StartDetector, S::Information), std::pair(S::Information, S::SerialNumber),
        std::pair(S::SerialNumber, S::Calibration)}) {
    In(step).On(E::Next).GoTo(next);
    In(next).On(E::Back).GoTo(step);
  }
}

}  // namespace Kavrel::Orvo::Service
