#pragma once

#include "programs/shaft/model/measuring/MeasuringTypes.h"

namespace Kavrel::Orvo::Shaft {

class ShaftMeasurementModel;

// Eases one detector's model round the shaft. Angles are clock angles in degrees: 0 at 12, 90 at 3, 270 at 9.
class ShaftDetectorRotator {
 public:
  enum class Phase { Other, Measure, Adjust };
  // Inclinometer noise below this does not move the model, so a scene at rest is not drawn again.
  static constexpr float SmallestVisibleTurn = 0.4f;

  explicit ShaftDetectorRotator(bool isM) : m_IsM(isM) {}

  static float GetNextAngle_9_12_3(int count);
  static float GetLiveAngle_9_12_3(AdjustmentMode mode);

  // One frame. Returns whether the angle has changed.
  bool Tick(ShaftMeasurementModel const& model, Phase phase);
  // Covers this part of the shortest way to the target. A target of NaN leaves the angle as it is.
  bool Step(float target, float part);
  float CurrentAngle() const { return m_CurrentAngle; }

 private:
  float MeasuredAngle(ShaftMeasurementModel const& model) const;
  bool StepTo(float clockPosition, ShaftMeasurementModel const& model);

  bool m_IsM;
  float m_CurrentAngle = 0;
  float m_Target = 0;
};

}  // namespace Kavrel::Orvo::Shaft
