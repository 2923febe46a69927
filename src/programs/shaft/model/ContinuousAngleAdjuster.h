#pragma once

namespace Kavrel::Orvo::Shaft {

// Turns inclinometer angles that wrap at ±180° into a continuous angle. Successive angles must differ by less than half
// a turn.
class ContinuousAngleAdjuster {
 public:
  explicit ContinuousAngleAdjuster(float start) : m_Start(start) {}

  float Adjust(float angle) {
    m_Extra += Wrap(angle - m_Start);
    m_Start = angle;
    return angle + m_Extra;
  }

  // Brings the last angle within half a turn of the other's, so that two detectors that turn together unwrap alike.
  void Sync(ContinuousAngleAdjuster const& other) { m_Start += Wrap(m_Start - other.m_Start); }

 private:
  static float Wrap(float difference) { return difference > 180 ? -360.f : difference < -180 ? 360.f : 0.f; }

  float m_Start;
  float m_Extra = 0;
};

}  // namespace Kavrel::Orvo::Shaft
