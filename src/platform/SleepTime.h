#pragma once

#include <ctime>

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

}  // namespace Kavrel::Orvo
