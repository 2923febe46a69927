#pragma once

#include "programs/framework/PageStateMachine.h"
#include "programs/indexing/LaserIndexSteps.h"

namespace Kavrel::Orvo {
class DeviceManager;
}

namespace Kavrel::Orvo::Indexing {

class LaserIndexMeasurementModel;

enum class LaserIndexFSMEvent {
  Start_Done,
  Proceed,
  Back,
  Calibration_Done,
  Recalibrate,
  Close_Module,
  Device_Disconnected,
  Devices_Connected,
  // Another detector is in the slot: the reversal under way begins again.
  Detector_Exchanged
};

// Leads through the LaserIndexSteps and drives the measurement model. While the laser or the detector is missing it
// waits in DeviceDisconnected, and then enters the same step again.
class LaserIndexFSM : public PageStateMachine<LaserIndexFSMState, LaserIndexFSMEvent> {
 public:
  static constexpr char const* MODULE = "LaserIndexFSM";

  LaserIndexFSM(DeviceManager& deviceManager, LaserIndexMeasurementModel& model);

  void Initialize() { Start(LaserIndexFSMState::Calibration); }

  // Raised when the user has to repeat steps because of it.
  Event<> DetectorExchanged;

 private:
  void DefineStep(LaserIndexStep const& step, LaserIndexStep const& next, LaserIndexStep const* levelling);
  void WatchDevices();
  void CheckDevices();

  DeviceManager& m_DeviceManager;
  LaserIndexMeasurementModel& m_Model;
  bool m_AreDevicesReady = true;
  std::int32_t m_DetectorSerial = 0;
  Subscription m_AcquisitionEnded;
  std::vector<Subscription> m_DeviceEvents;
};

}  // namespace Kavrel::Orvo::Indexing
