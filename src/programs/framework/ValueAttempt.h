#pragma once

#include "devices/services/devices/IDevice.h"
#include "devices/services/devices/Readiness.h"

namespace Kavrel::Orvo {

// A filtered value, for which the detector must stand still on one of several points. Its progress closes in the same
// way with and without a value, so the page must say when there is none: otherwise the user goes on, and all further
// values are stored for the wrong points.
class ValueAttempt {
 public:
  // The last one ended without a value.
  bool HasFailed = false;

  // Like ReadinessToGoOn, but a detector that stands still may miss its beam for a moment. Call it when the value is
  // begun, then for each update.
  Readiness ReadinessOf(IDevice const* detector) {
    Readiness const readiness = ReadinessToGoOn(detector);
    if (readiness == Readiness::Ready) m_LastSpot = detector->ReadingNumber();
    bool const isGap = readiness == Readiness::NoBeam && detector->ReadingNumber() - m_LastSpot <= ToleratedGap;
    return isGap ? Readiness::Ready : readiness;
  }

 private:
  static constexpr std::uint32_t ToleratedGap = 2;  // readings
  std::uint32_t m_LastSpot = 0;                     // the number of the last reading with a beam
};

}  // namespace Kavrel::Orvo
