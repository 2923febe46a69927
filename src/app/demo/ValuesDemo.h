#pragma once

#include <optional>

#include "app/demo/DemoPlayer.h"
#include "devices/demo/DemoMachine.h"

namespace Kavrel::Orvo {

// In values: leaves the devices at rest, on a machine that warms up and moves by some hundredths. In vibration: holds
// the probe to a running machine.
class ValuesDemo : public DemoPlayer {
 public:
  using DemoPlayer::DemoPlayer;

 private:
  void OnFrame(double elapsed) override;

  std::optional<DemoMachine> m_Machine;
  double m_Seconds = 0;
};

}  // namespace Kavrel::Orvo
