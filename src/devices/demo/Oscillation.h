#pragma once

#include <cmath>

namespace Kavrel::Orvo {

// A simulated value that oscillates.
struct Oscillation {
  double Amplitude = 0;
  double Phase = 0;  // radian
  double Offset = 0;
  double Omega = 0;  // radian per unit of time

  double At(double time) const { return Amplitude * std::sin(Omega * time + Phase) + Offset; }
};

}  // namespace Kavrel::Orvo
