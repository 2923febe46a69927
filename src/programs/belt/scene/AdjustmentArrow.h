#pragma once

namespace Kavrel::Orvo {
class PulvoCalc;
class PulvoToleranceManager;
class UnitAndResolutionHandler;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Pulvo {

// Which way to move the movable machine. An arrow is shown while there is something to move. The vertical arrow always
// points up: shims are only added.
struct Arrows {
  struct Arrow {
    bool IsShown = false;
    bool Way = false;

    bool operator==(Arrow const&) const = default;
  };
  Arrow Vertical;    // at the first foot, or else at the second one
  Arrow Horizontal;  // the first foot is to be moved towards the stationary machine, or the second one away from it
  Arrow Offset;      // the machine is to be moved along its shaft, away from the viewer or else towards him

  bool operator==(Arrows const&) const = default;
};

// No arrow where the page says "No move", nor for an angle within the chosen tolerance.
Arrows ArrowsOf(PulvoCalc const& result, PulvoToleranceManager const& tolerances,
                UnitAndResolutionHandler const& units);

// Follows live results, but calmly: each arrow changes at most every 0.05 s.
class AdjustmentArrow {
 public:
  static constexpr double MinTimeBetweenRotations = 0.05;

  // `seconds` have passed since the last call.
  void SetArrows(Arrows const& wanted, double seconds);
  Arrows const& Current() const { return m_Arrows; }

 private:
  Arrows m_Arrows;
  double m_SinceOffset = 1, m_SinceVertical = 1, m_SinceHorizontal = 1;
};

}  // namespace Kavrel::Orvo::Pulvo
