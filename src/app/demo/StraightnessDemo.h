#pragma once

#include <optional>

#include "app/demo/DemoPlayer.h"
#include "devices/demo/DemoMachine.h"

namespace Kavrel::Orvo {

// In straightness and bore center: carries the detector to the active point of a slightly bowed rail, and turns it in a
// bore after each reading.
class StraightnessDemo : public DemoPlayer {
 public:
  using DemoPlayer::DemoPlayer;

 private:
  void OnFrame(double elapsed) override;

  std::optional<DemoMachine> m_Machine;
};

}  // namespace Kavrel::Orvo
