#pragma once

#include "app/demo/DemoPlayer.h"

namespace Kavrel::Orvo {

// In belt alignment: while the measurement page shows its values, the misaligned motor is shimmed, turned and shifted
// into place, in that order.
class BeltDemo : public DemoPlayer {
 public:
  using DemoPlayer::DemoPlayer;

 private:
  void OnFrame(double elapsed) override;

  double m_LiveSeconds = 0;
};

}  // namespace Kavrel::Orvo
