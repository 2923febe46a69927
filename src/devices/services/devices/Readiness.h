#pragma once

namespace Kavrel::Orvo {

class IDevice;

// What a device lacks for its next reading, in the order in which it gets it. Of several devices the lowest value counts.
enum class Readiness {
  NoDevice,
  Offline,
  Connecting,  // until its first reading since it was connected
  Silent,      // its newest reading is no longer fresh
  NoBeam,      // the laser misses its detector
  Ready
};

// Null for an empty slot.
Readiness ReadinessOf(IDevice const* device);
// Its newest reading is not fresh, but the next one can be expected soon.
bool IsPausing(IDevice const* device);
// s. For so long after a pause, the filters mix new readings with those from before it.
inline constexpr double SettlingTimeAfterPause = 0.25;
// The same as ReadinessOf for what can go on with the next reading, such as a value that is being taken and questions
// about it: a short pause of the radio changes nothing.
Readiness ReadinessToGoOn(IDevice const* device);

// It is on its way, but has no connection yet. Afterwards, only its first reading is missing.
bool IsBeingConnected(IDevice const* device);

// The text key of a page's message while it waits for a device; else the given key, since each page has its own words
// for a missing device and a missing beam.
char const* WaitingMessage(Readiness readiness, char const* otherwise = nullptr);

}  // namespace Kavrel::Orvo
