#include "programs/shaft/scene/measuring/ShaftDetectorRotator.h"

#include <algorithm>
#include <cmath>

#include "devices/services/detectors/PsdDetectorModel.h"
#include "foundation/types/MathA.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/ShaftMeasurementModel.h"

namespace Kavrel::Orvo::Shaft {

// The part of the remaining way in each frame.
static constexpr float Quickly = 0.5f, Slowly = 0.1f;

float ShaftDetectorRotator::GetNextAngle_9_12_3(int count) {
  return MathA::AdjustAngle(-ClockPositions[std::clamp(count, 0, 2)]);
}

float ShaftDetectorRotator::GetLiveAngle_9_12_3(AdjustmentMode mode) {
  return MathA::AdjustAngle(-FixedAngle(mode == AdjustmentMode::None ? AdjustmentMode::NineOClock : mode));
}

bool ShaftDetectorRotator::Tick(ShaftMeasurementModel const& model, Phase phase) {
  if (phase == Phase::Other) return Step(model.DataModel.IsHorizontal() ? 0 : -90, Quickly);
  if (phase == Phase::Measure) {
    MeasurementMethod const method = model.InstanceHandler.Method();
    if (method == MeasurementMethod::Manual) return false;
    if (method == MeasurementMethod::NineTwelveThree)
      return StepTo(GetNextAngle_9_12_3(model.InstanceHandler.ValuesCount()), model);
  } else if (!model.DataModel.LastMeasurement(model.DataModel.ActiveCouplingIndex()) ||
             !model.LiveHandler.SupportsInclinometerBasedLive()) {
    return StepTo(GetLiveAngle_9_12_3(model.LiveHandler.AdjustmentMode()), model);
  }
  return Step(MeasuredAngle(model), Quickly);
}

float ShaftDetectorRotator::MeasuredAngle(ShaftMeasurementModel const& model) const {
  PsdDetectorModel const* const detector = m_IsM ? model.M() : model.S();
  return detector ? model.DataModel.ZeroInclinometer() - detector->DataUnfiltered.InclinometerXY() : NAN;
}

// A detector that is clearly elsewhere is shown there. On a vertical machine only the user knows where it is.
bool ShaftDetectorRotator::StepTo(float clockPosition, ShaftMeasurementModel const& model) {
  float const measured = MeasuredAngle(model);
  bool const isElsewhere = model.DataModel.IsHorizontal() &&
                           MathA::AngleDiff(measured, clockPosition) >= ShaftLiveHandler::PositionTolerance;
  return isElsewhere ? Step(measured, Quickly) : Step(clockPosition, Slowly);
}

bool ShaftDetectorRotator::Step(float target, float part) {
  if (!std::isfinite(target)) return false;
  if (MathA::AngleDiff(target, m_Target) >= SmallestVisibleTurn) m_Target = MathA::AdjustAngle(target);
  if (m_CurrentAngle == m_Target) return false;
  float const way = MathA::AdjustAngle180(m_Target - m_CurrentAngle);
  m_CurrentAngle = std::abs(way) < SmallestVisibleTurn / 2 ? m_Target : MathA::AdjustAngle(m_CurrentAngle + way * part);
  return true;
}

}  // namespace Kavrel::Orvo::Shaft
