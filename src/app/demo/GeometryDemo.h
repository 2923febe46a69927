#pragma once

#include <optional>

#include "app/demo/DemoPlayer.h"
#include "devices/demo/DemoMachine.h"

namespace Kavrel::Orvo {

// In flatness and twist: puts the movable detector on the active point of a foundation that sags a little and has one
// high corner.
class GeometryDemo : public DemoPlayer {
 public:
  using DemoPlayer::DemoPlayer;

  // In mm: how far the last corner is above the plane through the other three.
  static constexpr double HighCorner = 0.32;

 private:
  void OnFrame(double elapsed) override;

  std::optional<DemoMachine> m_Machine;
};

}  // namespace Kavrel::Orvo
