#pragma once

#include <cmath>
#include <ctime>
#include <functional>

namespace Kavrel::Orvo {

// How many seconds the computer has slept since it was started. Clock does not count them.
inline double SecondsAsleep() {
  auto const read = [](clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
  };
  return read(CLOCK_BOOTTIME) - read(CLOCK_MONOTONIC);
}

// Finds breaks in what comes all the time, such as frames or readings: the device was away, or the computer has stood
// still or slept. Times are those of Clock, in seconds.
class BreakWatch {
 public:
  std::function<double()> TimeAsleep = &SecondsAsleep;

  void Restart(double time) { m_Last = time + TimeAsleep(); }
  // Since the last call of Restart; NaN before the first.
  double Seconds(double time) const { return time + TimeAsleep() - m_Last; }

 private:
  double m_Last = NAN;
};

}  // namespace Kavrel::Orvo
