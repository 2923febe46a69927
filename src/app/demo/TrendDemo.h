#pragma once

#include <optional>

#include "app/demo/DemoPlayer.h"
#include "devices/demo/DemoMachine.h"

namespace Kavrel::Orvo {

// In trend: mounts S and M at 12 o'clock. The machine warms up or cools down while a recording runs, and returns to its
// first state afterwards.
class TrendDemo : public DemoPlayer {
 public:
  using DemoPlayer::DemoPlayer;

  // How far the machine moves from cold to warm.
  static constexpr ModelMachine::Plane GrowthV{0.32, 0.0007}, GrowthH{-0.09, -0.0003};

 private:
  void OnFrame(double elapsed) override;

  std::optional<DemoMachine> m_Machine;
  double m_Warmth = 0;  // the part of the growth that has happened; negative when cooling down
};

}  // namespace Kavrel::Orvo
