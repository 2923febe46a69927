#include "programs/service/pages/ServiceMenuVM.h"

namespace Kavrel::Orvo::Service {

void ServiceMenuVM::StartServiceProgram(QString const& name) {
  using enum ServiceFSMEvent;
  static std::map<QString, ServiceFSMEvent> const programs{{"DetectorCalibration", DetectorCalibrate},
                                                           {"AdvertisingGraph", AdvertisingGraph},
                                                           {"BatteryCalibration", BatteryCalibrate},
                                                           {"Platform", StartPlatform},
                                                           {"TestBench", TestBench},
                                                           {"DeviceTestBench", DeviceTestBench},
                                                           {"OrvoRudSetup", OrvoRudSetup}};
  auto const program = programs.find(name);
  if (program == programs.end()) return Log::Error("ServiceMenu", u"Unknown service program {0}", name);
  m_Owner.Fire(program->second);
}

}  // namespace Kavrel::Orvo::Service
