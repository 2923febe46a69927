#include "programs/shaft/scene/measuring/ShaftDetectorRotator.h"

#include <cmath>

#include "devices/services/detectors/PsdDetectorModel.h"
#include "foundation/types/MathA.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/ShaftMeasurementModel.h"

namespace Kavrel::Orvo::Shaft {

float ShaftDetectorRotator::GetNextAngle_9_12_3(int count) { return count == 0 ? 270 : count == 1 ? 0 : 90; }

float ShaftDetectorRotator::GetLiveAngle_9_12_3(AdjustmentMode mode) {
  switch (mode) {
    case AdjustmentMode::TwelveOClock:
      return 0;
    case AdjustmentMode::ThreeOClock:
      return 90;
    case AdjustmentMode::SixOClock:
      return 180;
    default:
      return 270;
  }
}

bool ShaftDetectorRotator::Tick(ShaftMeasurementModel const& model, Phase phase) {
  constexpr float quickly = 0.5f, slowly = 0.1f;
  if (phase == Phase::Other) return Step(model.DataModel.IsHorizontal() ? 0 : -90, quickly);
  if (phase == Phase::Measure) {
    MeasurementMethod const method = model.InstanceHandler.Method();
    if (method == MeasurementMethod::Manual) return false;
    if (method == MeasurementMethod::NineTwelveThree)
      return Step(GetNextAngle_9_12_3(model.InstanceHandler.ValuesCount()), slowly);
  } else if (!model.DataModel.LastMeasurement(model.DataModel.ActiveCouplingIndex()) ||
             !model.LiveHandler.SupportsInclinometerBasedLive()) {
    return Step(GetLiveAngle_9_12_3(model.LiveHandler.AdjustmentMode()), slowly);
  }
  PsdDetectorModel const* const detector = m_IsM ? model.M() : model.S();
  return detector && Step(model.DataModel.ZeroInclinometer() - detector->DataUnfiltered.InclinometerXY(), quickly);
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
