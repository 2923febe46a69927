/*
 * Derives the turn arrow from the angles of the readings so far. A multipoint measurement compares
 * its first two readings afresh on each call, whereas a sweep fixes the direction once and keeps
 * it until the arrow is cleared.
 */
#include "programs/shaft/scene/measuring/TurnArrowController.h"

#include "foundation/types/MathA.h"

namespace Kavrel::Orvo::Shaft {

void TurnArrowController::Follow(MeasurementMethod method, Readings readings, bool isReversed) {
  constexpr double leastTurn = 2.5;
  constexpr std::size_t leastValuesForReversal = 11;
  if (readings.size() < 2 || (method != MeasurementMethod::MultiPoint && method != MeasurementMethod::Sweep)) {
    m_Arrow.reset();
  } else if (method == MeasurementMethod::MultiPoint) {
    m_Arrow = Arrow{IsTurnedForward(readings[0].Angle(), readings[1].Angle())};
  } else if (readings.size() > 2) {
    double const first = readings.front().Angle(), last = readings.back().Angle();
    // The shorter way counts: at 12 o'clock, noise alone takes the angle from 359.9 to 0.1.
    if (!m_Arrow && MathA::AngleDiff(first, last) > leastTurn) m_Arrow = Arrow{IsTurnedForward(first, last)};
    // Later sweep calls do not unset the mark, and without a known direction there is nothing to
    // mark.
    if (m_Arrow && isReversed && readings.size() >= leastValuesForReversal) m_Arrow->IsWrong = true;
  }
}

}  // namespace Kavrel::Orvo::Shaft
