// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include <random>

#include "calculations/numerics/Matrix.h"

namespace Kavrel::Orvo {

// Lemke's complementary pivoting: finds z with w = m·z + q, w ≥ 0, z ≥ 0 and w·z = 0. The constructor does the work.
class Lemke {
 public:
  enum class Errors {
    SolutionFound,
    MaximumIterationsExceeded,
    UnboundedRayTermination,
    InitialBasisCannotBeComputedTryNewValueOfZ0,  // never reported: every search starts from the slack variables
    MatricesNotCompatible,
    Unknown
  };

  Lemke(Matrix const& m, Matrix const& q);

  Errors Err() const { return m_Err; }
  // One column; holds the solution when Err is SolutionFound.
  Matrix const& Z() const { return m_Z; }

 private:
  void Pivot(Matrix const& m, Matrix const& q);
  int ChooseLeaving(Matrix const& x, Matrix const& d, std::vector<int> const& basic, int artificial);

  Errors m_Err = Errors::Unknown;
  Matrix m_Z{0, 0};
  std::mt19937 m_Random{std::random_device{}()};  // breaks ties, so that the pivots do not cycle
};

}  // namespace Kavrel::Orvo
