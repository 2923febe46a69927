#pragma once

#include "devices/services/detectors/DetectorModel.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/framework/ProgramSlots.h"

namespace Kavrel::Orvo::Vib {

enum class VibMeasurementState { Ready, DetectorMissing, DetectorConnecting };

// Follows the probe in the program's only slot and asks it for readings.
class VibMeasurementModel {
 public:
  explicit VibMeasurementModel(ApplicationServices const& services) : m_Services(services) {}

  void Activate() { m_Slot.Start(); }
  void Deactivate() { m_Slot.Stop(); }

  // Null while no probe is selected.
  VibDetectorModel* Detector() const { return m_Detector; }
  VibMeasurementState MeasurementState() const;
  // The reading arrives later, with a regular update; `onDone` gets whether it may: a probe that was too slow to answer
  // still takes it. Does nothing without a probe or in a finished measurement.
  void TakeValue(std::function<void(bool)> onDone = [](bool) {});

  Event<> DetectorChanged;
  // The probe reported a reading with a new time stamp.
  Event<VibDetectorModel const&> ReadingArrived;

 private:
  void SetDetector(IDevice* device);

  ApplicationServices const& m_Services;
  SingleSlotFollower m_Slot{m_Services.DeviceManager, [this](IDevice* device) { SetDetector(device); }};
  VibDetectorModel* m_Detector = nullptr;
  bool m_HasReported = false;  // since it was chosen
  Subscription m_PropertiesUpdated;
};

}  // namespace Kavrel::Orvo::Vib
