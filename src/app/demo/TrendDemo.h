#pragma once

#include <optional>

#include "devices/demo/DemoMachine.h"

namespace Kavrel::Orvo {

class ProgramHost;

// Mounts the demo devices at 12 o'clock while the trend program runs. The machine warms up or cools down while a
// recording runs, and returns to its first state afterwards. It only changes the demo settings.
class TrendDemo {
 public:
  // How far the machine moves from cold to warm.
  static constexpr ModelMachine::Plane GrowthV{0.32, 0.0007}, GrowthH{-0.09, -0.0003};

  TrendDemo(FrameLoop& frames, DemoSettings& settings, ProgramHost const& programs);

 private:
  void OnFrame(double elapsed);

  DemoSettings& m_Settings;
  ProgramHost const& m_Programs;
  std::optional<DemoMachine> m_Machine;
  double m_Warmth = 0;  // the part of the growth that has happened; negative when cooling down
  Subscription m_Frame;
};

}  // namespace Kavrel::Orvo
