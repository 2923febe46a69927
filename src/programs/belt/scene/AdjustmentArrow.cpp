#include "programs/belt/scene/AdjustmentArrow.h"

#include "calculations/geometry/PulvoCalc.h"

namespace Kavrel::Orvo::Pulvo {

Arrows ArrowsOf(PulvoCalc const& result) {
  AdjustmentArrow arrows;
  arrows.SetArrows(result, 0);
  return arrows.Current();
}

void AdjustmentArrow::SetArrows(PulvoCalc const& result, double seconds) {
  m_Arrows.AreShown = result.ArePSDValuesValid();
  auto const follow = [&](bool& state, bool wanted, double& since) {
    since += seconds;
    if (!m_Arrows.AreShown || state == wanted || since < MinTimeBetweenRotations) return;
    state = wanted;
    since = 0;
  };
  follow(m_Arrows.IsOffsetBack, result.Offset() >= 0, m_SinceOffset);
  follow(m_Arrows.IsAtFirstFoot, result.VerticalAngle() >= 0, m_SinceVertical);
  // With a positive angle F2 is nearer to the stationary machine than F1.
  follow(m_Arrows.IsSidewaysToS, (result.HorizontalAngle() > 0) == m_Arrows.IsAtFirstFoot, m_SinceHorizontal);
}

}  // namespace Kavrel::Orvo::Pulvo
