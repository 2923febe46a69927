#include <gtest/gtest.h>

#include <Eigen/Dense>
#include <cmath>
#include <random>

#include "calculations/numerics/ConstrainedLinearLeastSquares.h"
#include "calculations/numerics/Lemke.h"
#include "calculations/numerics/NelderMead.h"

namespace Kavrel::Orvo {
namespace {

using ConstrainedLinearLeastSquares::SolveLineIELSQ;
using Points = std::vector<PointD>;

TEST(ConstrainedLinearLeastSquares, FitsLines) {
  Points const peak = {{0, 0}, {1, 1}, {2, 0}};
  struct Case {
    Points Through, Under, Above;
    double K, M;
  } const cases[] = {
      {{}, {}, {}, 0, 1.0 / 3},
      {{}, {{1, 0.2}}, {}, 0, 0.2},
      {{}, {}, {{1, 0.5}}, 0, 0.5},
      {{}, {{1, 0.9}}, {{1, 0.1}}, 0, 1.0 / 3},
      {{{0, 0}}, {}, {}, 0.2, 0},
      {{{0, 0}}, {{1, 0.1}}, {}, 0.1, 0},
      {{{0, 0}, {2, 2}}, {{1, 1.5}}, {}, 1, 0},
  };
  for (auto const& [through, under, above, k, m] : cases) {
    Matrix const line = SolveLineIELSQ(peak, through, under, above);
    EXPECT_NEAR(line.Item(0, 0), k, 1e-12);
    EXPECT_NEAR(line.Item(1, 0), m, 1e-12);
  }
}

TEST(ConstrainedLinearLeastSquares, ThrowsWhenThereIsNoLine) {
  auto const message = [](Points const& points, Points const& through, Points const& under) -> std::string {
    try {
      SolveLineIELSQ(points, through, under, {});
      return "";
    } catch (std::exception const& exception) {
      return exception.what();
    }
  };
  Points const line = {{0, 0}, {1, 1}, {2, 2}};
  EXPECT_EQ(message(line, line, {}), "Too many equality constraints. No solution possible.");
  EXPECT_EQ(message(line, {{0, 0}, {1, 1}}, {{2, 1}}), "Could not satisfy all set constraints.");
  EXPECT_EQ(message(line, {{1, 0}, {1, 1}}, {}), "Invalid operation on a singular matrix.");
  EXPECT_EQ(message({{1, 0}, {1, 1}, {1, 2}}, {}, {}),
            "Problem does not have full rank. No unique solution can be computed");
}

// The best line under random limits is the least-squares line through some of them, so all of those are tried with
// Eigen.
TEST(ConstrainedLinearLeastSquares, AgreesWithEigenOnRandomLimits) {
  std::mt19937 random(3);
  std::uniform_real_distribution<double> value(-1, 1);
  for (int round = 0; round < 50; ++round) {
    Eigen::MatrixX2d a(8, 2);
    Eigen::VectorXd b(8);
    Points points, under;
    for (int i = 0; i < 8; ++i) {
      points.push_back({i + value(random) / 3, value(random)});
      a.row(i) << points.back().X, 1;
      b(i) = points.back().Y;
    }
    for (int i = 0; i < 4; ++i) under.push_back({2.0 * i, value(random)});

    double best = INFINITY;
    auto const tryLine = [&](Eigen::Vector2d const& line) {
      for (auto const& [x, y] : under) {
        if (line(0) * x + line(1) > y + 1e-9) return;
      }
      best = std::min(best, (a * line - b).norm());
    };
    tryLine(a.colPivHouseholderQr().solve(b));
    for (int i = 0; i < 4; ++i) {
      Eigen::VectorXd const column = a.col(0).array() - under[i].X;
      double const k = column.dot((b.array() - under[i].Y).matrix()) / column.squaredNorm();
      tryLine({k, under[i].Y - k * under[i].X});
      for (int j = 0; j < i; ++j) {
        double const slope = (under[i].Y - under[j].Y) / (under[i].X - under[j].X);
        tryLine({slope, under[i].Y - slope * under[i].X});
      }
    }
    Matrix const line = SolveLineIELSQ(points, {}, under, {});
    EXPECT_NEAR((a * Eigen::Vector2d(line.Item(0, 0), line.Item(1, 0)) - b).norm(), best, 1e-9);
  }
}

TEST(Lemke, ReportsItsOutcome) {
  auto const column = [](std::vector<double> const& values) { return Matrix::FromArray(values); };
  struct Case {
    Matrix M, Q;
    Lemke::Errors Err;
    Matrix Z;
  } const cases[] = {
      {column({1}), column({-1}), Lemke::Errors::SolutionFound, column({1})},
      {column({-1}), column({-1}), Lemke::Errors::UnboundedRayTermination, Matrix(0, 0)},
      {Matrix(2, 2), column({0, 3}), Lemke::Errors::SolutionFound, Matrix(2, 1)},
      {Matrix(2, 2), Matrix(3, 1), Lemke::Errors::MatricesNotCompatible, Matrix(0, 0)},
      {column({1}), column({NAN}), Lemke::Errors::Unknown, Matrix(0, 0)},
  };
  for (auto const& [m, q, err, z] : cases) {
    Lemke const lemke(m, q);
    EXPECT_EQ(lemke.Err(), err);
    EXPECT_TRUE(Matrix::MatrixEquals(lemke.Z(), z));
  }
}

TEST(NelderMead, Minimises) {
  using namespace NelderMeadSimplex;
  auto const parabola = [](std::vector<double> const& x) { return (x[0] - 3) * (x[0] - 3); };
  auto const fit = NelderMead::Regress({{0, 1}}, 1e-9, 1000, parabola);
  EXPECT_EQ(fit.TerminationReason, TerminationReason::Converged);
  EXPECT_NEAR(fit.Constants[0], 3, 1e-4);

  auto const valley = [](std::vector<double> const& x) {
    return std::pow(1 - x[0], 2) + 100 * std::pow(x[1] - x[0] * x[0], 2);
  };
  auto const bent = NelderMead::Regress({{-1, 0.5}, {2, 0.5}}, 1e-9, 10000, valley);
  EXPECT_NEAR(bent.Constants[0], 1, 1e-3);
  EXPECT_NEAR(bent.Constants[1], 1, 1e-3);

  auto const flat = NelderMead::Regress({{5, 1}}, 1e-9, 1000, [](auto const&) { return 7.0; });
  EXPECT_EQ(flat.TerminationReason, TerminationReason::Converged);
  EXPECT_EQ(flat.EvaluationCount, 0);
  EXPECT_EQ(flat.Constants[0], 6);

  auto const once = NelderMead::Regress({{0, 1}}, 1e-9, 0, parabola);
  EXPECT_EQ(once.TerminationReason, TerminationReason::MaxFunctionEvaluations);
  EXPECT_EQ(once.EvaluationCount, 2);

  EXPECT_THROW(NelderMead::Regress({{0, 1}}, 1e-9, 1, {}), std::logic_error);
  EXPECT_EQ(Vector({1, 2}).ToString(), "[ 1, 2 ]");
  EXPECT_EQ(Vector({1, 2}).DotProduct(Vector({3, 4})), 11);
  EXPECT_THROW(Vector({1, 2}).Add(Vector(3)), std::invalid_argument);
}

}  // namespace
}  // namespace Kavrel::Orvo
