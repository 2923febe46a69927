// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include <vector>

#include "calculations/numerics/Matrix.h"
#include "calculations/numerics/PointD.h"

// Least squares under linear constraints. Each function throws std::runtime_error when there is no solution.
namespace Kavrel::Orvo::ConstrainedLinearLeastSquares {

// The line y = k·x + m fitted to the points, as the column (k, m). It runs through at most two given points, at or
// under the points `under` and at or above the points `above`.
Matrix SolveLineIELSQ(std::vector<PointD> const& points, std::vector<PointD> const& through,
                      std::vector<PointD> const& under, std::vector<PointD> const& above);

// The x of least |a·x - b| with g·x = h.
Matrix ELSQ(Matrix const& a, Matrix const& b, Matrix const& g, Matrix const& h);

// The x of least |a·x - b| with g·x ≥ h, row by row.
Matrix ILSQ(Matrix const& a, Matrix const& b, Matrix const& g, Matrix const& h);

// Residual, solution and multipliers of ELSQ solve System·x = RightSide.
struct LagrangeSystem {
  Matrix System, RightSide;
};
LagrangeSystem CreateLagrangeSystem(Matrix const& a, Matrix const& b, Matrix const& g, Matrix const& h);

}  // namespace Kavrel::Orvo::ConstrainedLinearLeastSquares
