#pragma once

#include <algorithm>
#include <cmath>

namespace Kavrel::Orvo::Shaft {

// An angle in degrees for texts and limits. It follows a turn, but stands still while the sensors tremble, by up to
// half a degree in a hall: each text that changes lights up. So it crosses a limit half a degree later, on both ways.
class SteadyAngle {
 public:
  static constexpr double Play = 0.5;

  // Call it once for each reading.
  void Add(double angle) {
    constexpr double MaxTremble = 3;
    double const turned = std::remainder(angle - m_Mean, 360);
    m_Mean = std::abs(turned) < MaxTremble ? m_Mean + turned / 10 : angle;
    double const ahead = std::remainder(m_Mean - m_Value, 360);
    m_Value = std::isnan(ahead) ? m_Mean : m_Value + ahead - std::clamp(ahead, -Play, Play);
  }
  double Value() const { return m_Value; }

 private:
  double m_Mean = NAN, m_Value = NAN;
};

}  // namespace Kavrel::Orvo::Shaft
