#pragma once

#include "programs/framework/PageStateMachine.h"

namespace Kavrel::Orvo::Service {

enum class ServiceFSMState {
  Running,
  Start,
  Main,
  Platform,
  DetectorCalibration,
  // The steps of the calibration wizard.
  StartDetector,
  Information,
  SerialNumber,
  Calibration,
  BatteryCalibration,
  TestBench,
  Exit,
  AdvertisingGraph,
  DeviceTestBench,
  OrvoRudSetup
};

enum class ServiceFSMEvent {
  BatteryCalibrate,
  DetectorCalibrate,
  StartPlatform,
  Next,
  Back,
  Main,  // to the service menu
  Home,  // out of the service program
  TestBench,
  AdvertisingGraph,
  DeviceTestBench,
  OrvoRudSetup
};

class ServiceFSM : public PageStateMachine<ServiceFSMState, ServiceFSMEvent> {
 public:
  ServiceFSM();
};

}  // namespace Kavrel::Orvo::Service
