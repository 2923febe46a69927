#pragma once

#include "devices/services/detectors/DetectorModel.h"
#include "programs/framework/ApplicationServices.h"

namespace Kavrel::Orvo::Vib {

enum class VibMeasurementState { Ready, DetectorMissing, DetectorConnecting };

// Follows the probe in the program's only slot and asks it for readings.
class VibMeasurementModel {
 public:
  explicit VibMeasurementModel(ApplicationServices const& services) : m_Services(services) {}

  void Activate();
  void Deactivate();

  // Null while no probe is selected.
  VibDetectorModel* Detector() const { return m_Detector; }
  VibMeasurementState MeasurementState() const;
  // The reading arrives later, with a regular update. Does nothing without a probe or in a finished measurement.
  void TakeValue();

  Event<> DetectorChanged;
  // The probe reported a reading with a new time stamp.
  Event<VibDetectorModel const&> ReadingArrived;

 private:
  void FollowSlot();
  void SetDetector(IDevice* device);

  ApplicationServices const& m_Services;
  VibDetectorModel* m_Detector = nullptr;
  Subscription m_ConfigurationChanged, m_SlotChanged, m_PropertiesUpdated;
};

}  // namespace Kavrel::Orvo::Vib
