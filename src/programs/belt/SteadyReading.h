#pragma once

#include <deque>

#include "persistence/document/PulvoPart.h"

namespace Kavrel::Orvo::Pulvo {

// No sensor has moved by a tenth of a millimetre.
bool AreAlike(PulvoDetectorValue const& a, PulvoDetectorValue const& b);

// Remembers the last reading from before the device was taken off: the first one of the last half second in which all
// readings were alike.
class SteadyReading {
 public:
  static constexpr double MinTime = 0.5;  // s

  void Add(PulvoDetectorValue const& reading, double time);
  // Readings from before and after this are not compared.
  void Interrupt() { m_Alike.clear(); }
  // The newest reading is like all those of the last half second.
  bool IsSteady() const { return !m_Alike.empty() && m_Alike.front().first <= m_Alike.back().first - MinTime; }
  // Empty until there is one.
  std::optional<PulvoDetectorValue> Last;

 private:
  // The newest readings, with their times, back to the first of the last half second.
  std::deque<std::pair<double, PulvoDetectorValue>> m_Alike;
};

}  // namespace Kavrel::Orvo::Pulvo
