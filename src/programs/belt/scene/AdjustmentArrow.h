#pragma once

namespace Kavrel::Orvo {
class PulvoCalc;
}

namespace Kavrel::Orvo::Pulvo {

// Which way to move the movable machine. The vertical arrow always points up: shims are only added.
struct Arrows {
  bool AreShown = false;
  bool IsAtFirstFoot = true;
  bool IsSidewaysToS = false;  // that foot is to be moved towards the stationary machine
  bool IsOffsetBack = true;    // the machine is to be moved along its shaft, away from the viewer

  bool operator==(Arrows const&) const = default;
};

Arrows ArrowsOf(PulvoCalc const& result);

// Follows live results, but calmly: each arrow changes at most every 0.05 s.
class AdjustmentArrow {
 public:
  static constexpr double MinTimeBetweenRotations = 0.05;

  // `seconds` have passed since the last call.
  void SetArrows(PulvoCalc const& result, double seconds);
  Arrows const& Current() const { return m_Arrows; }

 private:
  Arrows m_Arrows;
  double m_SinceOffset = 1, m_SinceVertical = 1, m_SinceHorizontal = 1;
};

}  // namespace Kavrel::Orvo::Pulvo
