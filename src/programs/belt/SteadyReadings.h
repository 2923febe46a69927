#pragma once

#include <deque>

#include "persistence/document/PulvoPart.h"

namespace Kavrel::Orvo::Pulvo {

// Finds the readings for which the device was at rest: for half a second, no sensor differed from them by half a
// millimetre. Sensors tremble by less; a device in a hand moves further.
class SteadyReadings {
 public:
  static constexpr double MinTime = 0.5;    // s
  static constexpr double MaxChange = 0.5;  // mm

  // Returns the earlier readings that this one confirms, oldest first. Without a new reading, nothing is confirmed.
  std::vector<PulvoDetectorValue> Add(PulvoDetectorValue const& reading, double time);
  // Only the newest reading can still be confirmed.
  void KeepNewest() { m_Waiting.erase(m_Waiting.begin(), m_Waiting.end() - !m_Waiting.empty()); }
  void Clear() { m_Waiting.clear(); }

 private:
  std::deque<std::pair<double, PulvoDetectorValue>> m_Waiting;  // with their times
};

}  // namespace Kavrel::Orvo::Pulvo
