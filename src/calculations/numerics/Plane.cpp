#include "calculations/numerics/Plane.h"

namespace Kavrel::Orvo {

void Plane::SetPlane(double x1, double y1, double z1, double x2, double y2, double z2, double x3, double y3,
                     double z3) {
  SetPlaneCoefficients(Det(1, y1, z1, 1, y2, z2, 1, y3, z3), Det(x1, 1, z1, x2, 1, z2, x3, 1, z3),
                       Det(x1, y1, 1, x2, y2, 1, x3, y3, 1), Det(x1, y1, z1, x2, y2, z2, x3, y3, z3));
}

void Plane::SetPlaneCoefficients(double a, double b, double c, double d) {
  m_A = a;
  m_B = b;
  m_C = c;
  m_D = d;
}

void Plane::SetPlaneCoefficients(Matrix const& normalVector, Matrix const& pointInPlane) {
  if (!normalVector.IsOnedimensional() || !pointInPlane.IsOnedimensional()) {
    throw std::runtime_error("Both vectors must be one-dimensional.");
  }
  if (normalVector.VectorDimension() != 3 || pointInPlane.VectorDimension() != 3) {
    throw std::runtime_error("Both vectors must be of dimension 3.");
  }
  SetPlaneCoefficients(normalVector.Item(0, 0), normalVector.Item(0, 1), normalVector.Item(0, 2),
                       Matrix::VectorScalarProduct(normalVector, pointInPlane));
}

void Plane::AddPlane(Plane const& plane) {
  double const scale = m_C / plane.m_C;
  m_A += plane.m_A * scale;
  m_B += plane.m_B * scale;
  m_D += plane.m_D * scale;
}

}  // namespace Kavrel::Orvo
