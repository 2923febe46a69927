#include "calculations/geometry/PulvoCalc.h"

#include <algorithm>
#include <cmath>

namespace Kavrel::Orvo {

void PulvoCalc::SetPSDValues(double psd1, double psd2, double psd3, double xAngle, double yAngle, double zAngle) {
  XAngle = xAngle;
  YAngle = yAngle;
  ZAngle = zAngle;
  SetPSDValues(psd1, psd2, psd3);
}

std::array<double, 3> const& PulvoCalc::GetPSDValues() const {
  if (!ArePSDValuesValid()) throw NoValuesException();
  return m_PsdRawValues;
}

bool PulvoCalc::ArePSDValuesValid() const {
  return std::ranges::all_of(m_PsdRawValues, [](double value) { return std::abs(value) < 1e6; });
}

void PulvoCalc::SetDiscThickness(double thicknessMovable, double thicknessStationary) {
  m_ThicknessMovable = std::isnan(thicknessMovable) ? 0 : thicknessMovable;
  m_ThicknessStationary = std::isnan(thicknessStationary) ? 0 : thicknessStationary;
}

PulvoCalc::PsdPosition PulvoCalc::WorldPosition(int sensor) const {
  auto const [x, y] = PsdPositions[sensor];
  return MovableIsLeftOfStationary ? PsdPosition{x, y} : PsdPosition{-x, -y};
}

Plane PulvoCalc::LaserPlane() const {
  Plane plane;
  if (!ArePSDValuesValid()) {
    plane.SetPlaneCoefficients(NaN, NaN, NaN, NaN);
    return plane;
  }
  auto const [x1, y1] = WorldPosition(0);
  auto const [x2, y2] = WorldPosition(1);
  auto const [x3, y3] = WorldPosition(2);
  double const lift = m_ThicknessStationary - m_ThicknessMovable;
  auto const [z1, z2, z3] = m_PsdRawValues;
  plane.SetPlane(x1, y1, z1 + lift, x2, y2, z2 + lift, x3, y3, z3 + lift);
  return plane;
}

double PulvoCalc::HorizontalAngle() const {
  double const incline = LaserPlane().XIncline();
  return MovableIsLeftOfStationary ? incline : -incline;
}

double PulvoCalc::Offset() const {
  auto const [x, y] = WorldPosition(1);
  return LaserPlane().GetZ(x, y);
}

}  // namespace Kavrel::Orvo
