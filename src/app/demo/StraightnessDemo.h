#pragma once

#include <optional>

#include "devices/demo/DemoMachine.h"

namespace Kavrel::Orvo {

class ProgramHost;

// Plays the technician at the demo detectors while the straightness program runs: carries them to the active point of a
// slightly bowed rail, and turns them in a bore after each reading. It only changes the demo settings.
class StraightnessDemo {
 public:
  StraightnessDemo(FrameLoop& frames, DemoSettings& settings, ProgramHost const& programs);

 private:
  void OnFrame(double seconds);

  DemoSettings& m_Settings;
  ProgramHost const& m_Programs;
  std::optional<DemoMachine> m_Machine;
  Subscription m_Frame;
};

}  // namespace Kavrel::Orvo
