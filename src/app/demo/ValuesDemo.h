#pragma once

#include <optional>

#include "devices/demo/DemoMachine.h"

namespace Kavrel::Orvo {

class ProgramHost;

// Leaves the demo devices at rest while the values program runs: on a machine that warms up and moves by some
// hundredths. While the vibration program runs, the probe is held to a running machine. It only changes the demo
// settings.
class ValuesDemo {
 public:
  ValuesDemo(FrameLoop& frames, DemoSettings& settings, ProgramHost const& programs);

 private:
  void OnFrame(double elapsed);

  DemoSettings& m_Settings;
  ProgramHost const& m_Programs;
  std::optional<DemoMachine> m_Machine;
  double m_Seconds = 0;
  Subscription m_Frame;
};

}  // namespace Kavrel::Orvo
