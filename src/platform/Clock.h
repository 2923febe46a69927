#pragma once

#include <chrono>

namespace Kavrel::Orvo {

// Steady time in seconds for everything that measures a duration. Tests pass a ManualClock.
class Clock {
 public:
  virtual ~Clock() = default;
  virtual double Seconds() const {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
  }
};

class ManualClock : public Clock {
 public:
  double Seconds() const override { return m_Seconds; }
  void Advance(double seconds) { m_Seconds += seconds; }

 private:
  double m_Seconds = 0;
};

}  // namespace Kavrel::Orvo
