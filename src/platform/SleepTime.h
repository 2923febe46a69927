#pragma once

#include <cmath>
#include <ctime>
#include <functional>
#include <optional>
#include <utility>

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

// The time between two events, also while the application stood still or the computer slept.
class TimeBetween {
 public:
  // Seconds since the last call; 0 for the first one. `now` is the time of the frame.
  double Next(double now) {
    double const time = now + TimeAsleep();
    return time - std::exchange(m_Last, time).value_or(time);
  }
  // The same while the next event has not come yet.
  double Since(double now) const { return m_Last ? now + TimeAsleep() - *m_Last : 0; }
  void Restart() { m_Last.reset(); }
  std::function<double()> TimeAsleep = &SecondsAsleep;

 private:
  std::optional<double> m_Last;
};

}  // namespace Kavrel::Orvo
