#pragma once

#include "devices/services/detectors/PsdDetectorModel.h"
#include "devices/services/devices/Readiness.h"

namespace Kavrel::Orvo {

// A filtered value, for which the detector must stand still on one of several points. Its progress closes in the same
// way with and without a value, so the page must say when there is none: otherwise the user goes on, and all further
// values are stored for the wrong points.
class ValueAttempt {
 public:
  // The last one ended without a value.
  bool HasFailed = false;

  // The value is made of new readings only.
  void Begin(PsdDetectorModel& detector) {
    detector.ResetFiltersAndThreshold();
    m_LastSpot = detector.ReadingNumber();
    m_DistantSpots = 0;
  }

  // Call it for each update of the detector. Returns the same as ReadinessToGoOn, but a detector that stands still may
  // miss its beam for a moment.
  Readiness Follow(PsdDetectorModel const* detector) {
    Readiness const readiness = ReadinessToGoOn(detector);
    if (!detector) return readiness;
    std::uint32_t const number = detector->ReadingNumber();
    if (readiness == Readiness::Ready && std::exchange(m_LastSpot, number) != number) {
      double const distance = detector->DataUnfiltered.Psd0Y() - detector->DataMeasure.Psd0Y();
      m_DistantSpots = std::abs(distance) > 0.5 ? m_DistantSpots + 1 : 0;
    }
    bool const isGap = readiness == Readiness::NoBeam && number - m_LastSpot <= ToleratedGap;
    return isGap ? Readiness::Ready : readiness;
  }

  // False while the last three readings are far from the filtered value: the detector is being lifted.
  bool IsComplete(PsdDetectorModel const& detector) const {
    PsdDeviceData const& value = detector.DataMeasure;
    return value.IsFilterFilled() && !std::isnan(value.Psd0Y()) && m_DistantSpots < 3;
  }

 private:
  static constexpr std::uint32_t ToleratedGap = 2;  // readings
  std::uint32_t m_LastSpot = 0;                     // the number of the last reading with a beam
  int m_DistantSpots = 0;                           // readings in a row, each compared with the value at that time
};

}  // namespace Kavrel::Orvo
