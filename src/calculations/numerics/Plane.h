#pragma once

#include "calculations/numerics/Matrix.h"

namespace Kavrel::Orvo {

// The plane a·x + b·y + c·z = d, initially z = 0. The coefficients are never normalised; a vertical plane has c = 0,
// and its heights are infinite or NaN.
class Plane {
 public:
  double A() const { return m_A; }
  double B() const { return m_B; }
  double C() const { return m_C; }
  double D() const { return m_D; }

  void Clear() { *this = {}; }
  void SetConstantZPlane(double offset) { SetPlaneCoefficients(0, 0, 1, offset); }
  // z = xIncline·x + yIncline·y + offset.
  void SetInclinedZPlane(double xIncline, double yIncline, double offset) {
    SetPlaneCoefficients(-xIncline, -yIncline, 1, offset);
  }
  // Through three points.
  void SetPlane(double x1, double y1, double z1, double x2, double y2, double z2, double x3, double y3, double z3);
  void SetPlaneCoefficients(double a, double b, double c, double d);
  // The normal is a row of three elements.
  void SetPlaneCoefficients(Matrix const& normalVector, Matrix const& pointInPlane);
  // Adds the other plane's heights to this one's.
  void AddPlane(Plane const& plane);

  double XIncline() const { return -m_A / m_C; }
  double YIncline() const { return -m_B / m_C; }
  double Offset() const { return m_D / m_C; }

  double GetX(double y, double z) const { return (m_D - m_B * y - m_C * z) / m_A; }
  double GetY(double x, double z) const { return (m_D - m_A * x - m_C * z) / m_B; }
  double GetZ(double x, double y) const { return (m_D - m_A * x - m_B * y) / m_C; }

  // The determinant of a 3 × 3 matrix given row by row.
  static double Det(double a11, double a12, double a13, double a21, double a22, double a23, double a31, double a32,
                    double a33) {
    return a11 * a22 * a33 + a12 * a23 * a31 + a13 * a21 * a32 - a13 * a22 * a31 - a12 * a21 * a33 - a11 * a23 * a32;
  }

 private:
  double m_A = 0;
  double m_B = 0;
  double m_C = 1;
  double m_D = 0;
};

}  // namespace Kavrel::Orvo
