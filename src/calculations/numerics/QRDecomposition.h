#pragma once

#include <vector>

#include "calculations/numerics/Matrix.h"

namespace Kavrel::Orvo {

// Householder decomposition of an m × n matrix.
class QRDecomposition {
 public:
  explicit QRDecomposition(Matrix const& a);

  // Exact: no element of R's diagonal is 0. Nearly dependent columns pass.
  bool FullRank() const;
  // The Householder vectors, m × n.
  Matrix H() const;
  // The upper triangle, n × n.
  Matrix R() const;
  // The orthogonal factor, m × n.
  Matrix Q() const;

  // The length of (a, b) without needless overflow.
  static double Hypot(double a, double b);

 private:
  Matrix m_QR;  // Householder vectors on and below the diagonal, R above it
  std::vector<double> m_Rdiag;
};

}  // namespace Kavrel::Orvo
