#include "calculations/numerics/ConstrainedLinearLeastSquares.h"

#include <cmath>

#include "calculations/numerics/Lemke.h"
#include "calculations/numerics/QRDecomposition.h"

namespace Kavrel::Orvo::ConstrainedLinearLeastSquares {
namespace {

// Linear conditions, one to a row: Factors·x against Bounds.
struct Rows {
  std::vector<std::vector<double>> Factors;
  std::vector<double> Bounds;

  void Add(std::vector<double> factors, double bound) {
    Factors.push_back(std::move(factors));
    Bounds.push_back(bound);
  }
  Matrix Left() const { return Matrix::FromDoubleArray(Factors); }
  Matrix Right() const { return Matrix::FromArray(Bounds); }
};

// The line through one point has only its slope left to find.
Matrix SolveThroughPoint(std::vector<PointD> const& points, PointD const& pivot, std::vector<PointD> const& under,
                         std::vector<PointD> const& above) {
  Rows fit, limits;
  for (auto const& [x, y] : points) fit.Add({x - pivot.X}, y - pivot.Y);
  for (auto const& [x, y] : under) limits.Add({pivot.X - x}, pivot.Y - y);
  for (auto const& [x, y] : above) limits.Add({x - pivot.X}, y - pivot.Y);
  double const k = ILSQ(fit.Left(), fit.Right(), limits.Left(), limits.Right()).Item(0, 0);
  return Matrix::FromDoubleArray({{k}, {pivot.Y - k * pivot.X}});
}

}  // namespace

Matrix SolveLineIELSQ(std::vector<PointD> const& points, std::vector<PointD> const& through,
                      std::vector<PointD> const& under, std::vector<PointD> const& above) {
  if (through.size() > 2) throw std::runtime_error("Too many equality constraints. No solution possible.");
  if (through.size() == 1) return SolveThroughPoint(points, through.front(), under, above);

  Rows fit, fixed, limits;
  for (auto const& [x, y] : points) fit.Add({x, 1}, y);
  for (auto const& [x, y] : through) fixed.Add({x, 1}, y);
  for (auto const& [x, y] : under) limits.Add({-x, -1}, -y);
  for (auto const& [x, y] : above) limits.Add({x, 1}, y);
  if (through.empty()) return ILSQ(fit.Left(), fit.Right(), limits.Left(), limits.Right());

  Matrix const line = ELSQ(fit.Left(), fit.Right(), fixed.Left(), fixed.Right());
  if (!limits.Bounds.empty() &&
      !(limits.Left() * line - limits.Right()).All([](double margin) { return margin >= 0; })) {
    throw std::runtime_error("Could not satisfy all set constraints.");
  }
  return line;
}

LagrangeSystem CreateLagrangeSystem(Matrix const& a, Matrix const& b, Matrix const& g, Matrix const& h) {
  int const m = a.RowCount();
  int const n = a.ColumnCount();
  int const size = m + n + g.RowCount();
  Matrix system(size, size);
  Matrix::CopyTo(system, Matrix::Identity(m), 0, 0);
  Matrix::CopyTo(system, a, 0, m);
  Matrix::CopyTo(system, a.Transpose(), m, 0);
  Matrix::CopyTo(system, g.Transpose(), m, m + n);
  Matrix::CopyTo(system, g, m + n, m);
  Matrix rightSide(size, 1);
  Matrix::CopyTo(rightSide, b, 0, 0);
  Matrix::CopyTo(rightSide, h, m + n, 0);
  return {system, rightSide};
}

Matrix ELSQ(Matrix const& a, Matrix const& b, Matrix const& g, Matrix const& h) {
  auto const [system, rightSide] = CreateLagrangeSystem(a, b, g, h);
  Matrix solution(a.ColumnCount(), 1);
  Matrix::CopyFill(solution, system.SolveFor(rightSide), a.RowCount(), 0);
  return solution;
}

Matrix ILSQ(Matrix const& a, Matrix const& b, Matrix const& g, Matrix const& h) {
  QRDecomposition const qr(a);
  if (!qr.FullRank()) {
    throw std::runtime_error("Problem does not have full rank. No unique solution can be computed");
  }
  Matrix const r = qr.R();
  Matrix const rTransposed = r.Transpose();
  Matrix const free = r.SolveFor(rTransposed.SolveFor(a.Transpose() * b));
  if (g.IsEmpty()) return free;
  Matrix const margins = g * free - h;
  if (margins.Find([](double margin) { return margin < 0; }).IsEmpty()) return free;

  // The multipliers of the violated limits solve a complementarity problem; the limits without slack then hold as
  // equalities.
  Matrix const t = rTransposed.SolveFor(g.Transpose());
  Matrix const dual = t.Transpose() * t;
  Lemke const lemke(dual, margins);
  if (lemke.Err() != Lemke::Errors::SolutionFound) {
    throw std::runtime_error("Did not manage to solve constrained problem.");
  }
  Matrix const slack = dual * lemke.Z() + margins;
  Rows active;
  for (int i = 0; i < slack.RowCount(); ++i) {
    if (std::abs(slack.Item(i, 0)) < 1e-9) active.Add(g.ToDoubleArray()[i], h.Item(i, 0));
  }
  return ELSQ(a, b, active.Left(), active.Right());
}

}  // namespace Kavrel::Orvo::ConstrainedLinearLeastSquares
