#include "calculations/numerics/Matrix.h"

#include <gtest/gtest.h>

#include <Eigen/Dense>
#include <cmath>
#include <limits>
#include <random>

#include "calculations/numerics/QRDecomposition.h"

namespace Kavrel::Orvo {
namespace {

Matrix M(std::vector<std::vector<double>> const& rows) { return Matrix::FromDoubleArray(rows); }
bool NotNegative(double value) { return value >= 0; }

Matrix RandomMatrix(std::mt19937& random, int rows, int columns) {
  std::uniform_real_distribution<double> values(-10, 10);
  Matrix matrix(rows, columns);
  for (int i = 0; i < rows * columns; ++i) matrix.Item(i / columns, i % columns) = values(random);
  return matrix;
}

Eigen::MatrixXd ToEigen(Matrix const& matrix) {
  Eigen::MatrixXd result(matrix.RowCount(), matrix.ColumnCount());
  for (int i = 0; i < result.size(); ++i) {
    result(i / result.cols(), i % result.cols()) = matrix.Item(i / result.cols(), i % result.cols());
  }
  return result;
}

TEST(Matrix, ArithmeticAndShapes) {
  Matrix const a = M({{1, 2}, {3, 4}});
  Matrix filled(1, 2), target(2, 3);
  Matrix::CopyFill(filled, a, 1, 0);
  Matrix::CopyTo(target, a, 0, 1);
  struct Case {
    Matrix Result, Expected;
  } const cases[] = {
      {Matrix(), Matrix::Zeros(3, 3)},
      {a + Matrix::Ones(2, 2), M({{2, 3}, {4, 5}})},
      {a - Matrix::Identity(2), M({{0, 2}, {3, 3}})},
      {a * M({{1}, {1}}), M({{3}, {7}})},
      {2 * a / 4, M({{0.5, 1}, {1.5, 2}})},
      {ElementWiseDivide(a, a), Matrix::Ones(2, 2)},
      {a.Transpose(), M({{1, 3}, {2, 4}})},
      {a.GetColumnVector(1), M({{2}, {4}})},
      {a.CopyVectorToColumn(M({{8}}), 1), M({{1, 8}, {3, 4}})},
      {a.Resize(1, 2), M({{1, 2}})},
      {filled, M({{3, 4}})},
      {target, M({{0, 1, 2}, {0, 3, 4}})},
      {Matrix::Colon(2, 4), M({{2, 3, 4}})},
      {Matrix::Colon(2, 1), Matrix(1, 0)},
      {M({{-1, 2}, {3, -4}}).Find(NotNegative), M({{1}, {2}})},
      {M({{-1}}).Find(NotNegative), Matrix(0, 1)},
      {M({{-1, 2}}).BoolMatrix(NotNegative), M({{0, 1}})},
      {M({{1, 2}}).MakeColumnVector(), M({{1}, {2}})},
      {M({{1}, {2}}).MakeRowVector(), M({{1, 2}})},
      {Matrix::VectorCrossProduct(M({{1, 0, 0}}), M({{0}, {1}, {0}})), M({{0, 0, 1}})},
  };
  for (auto const& [result, expected] : cases) {
    EXPECT_TRUE(Matrix::MatrixEquals(result, expected)) << result.ToString().toStdString();
  }
  EXPECT_FALSE(Matrix::MatrixEquals(M({{1}}), M({{1.1}})));
  EXPECT_FALSE(Matrix::MatrixEquals(M({{1}}), M({{1, 1}})));
  EXPECT_TRUE(Matrix::MatrixEquals(M({{0}}), M({{1e-9}})));
  EXPECT_EQ(a.ToString(), "1\t2\t\n3\t4\t\n");
  EXPECT_EQ(a.ToArray(), (std::vector<double>{1, 2}));
  EXPECT_EQ(M({{5}, {6}}).ToArray(), (std::vector<double>{5, 6}));
  EXPECT_THROW(a * M({{1}, {1}, {1}}), std::out_of_range);
  EXPECT_THROW(a.Item(0, 2), std::out_of_range);
  EXPECT_THROW(a.VectorDimension(), std::runtime_error);
  EXPECT_THROW(Matrix::VectorScalarProduct(M({{1, 2}}), M({{1}})), std::runtime_error);
}

TEST(Matrix, Queries) {
  Matrix const empty(0, 0);
  auto const [most, mostIndex] = M({{1, 3}, {3, 0}}).Max();
  EXPECT_EQ(most, 3);
  EXPECT_EQ(mostIndex, 1);
  auto const [least, leastIndex] = empty.Min();
  EXPECT_EQ(least, HUGE_VAL);
  EXPECT_EQ(leastIndex, -1);
  EXPECT_TRUE(empty.IsEmpty() && empty.All(NotNegative));
  EXPECT_EQ(M({{1, -2}, {3, 4}}).OneNorm(), 7);
  EXPECT_EQ(M({{1, 0}, {0, 4}}).OneCond(), 4);
  EXPECT_TRUE(std::isnan(M({{1, 2}, {3, 4}}).EuclidianVectorNorm()));
  EXPECT_EQ(Matrix::StandardDeviation(M({{3, 4}})), 5);
  EXPECT_EQ(Matrix::VectorScalarProduct(M({{1, 2}}), M({{3}, {4}})), 11);
}

TEST(Matrix, SolvesSystemsAndDetectsSingularOnes) {
  EXPECT_EQ(M({{0, 1}, {1, 0}}).LUDecompose().PivotArray, (std::vector{1, 0}));
  EXPECT_THROW(M({{0, 0}, {0, 0}}).LUDecompose(), SingularMatrixException);
  EXPECT_THROW(M({{1, 2}, {1, 2}}).LUDecompose(), SingularMatrixException);
  EXPECT_TRUE(Matrix::MatrixEquals(M({{2, 0}, {0, 4}}).SolveFor(M({{2}, {4}})), M({{1}, {1}})));
  EXPECT_TRUE(Matrix::MatrixEquals(Matrix::Regress(M({{1, 1}, {1, 2}, {1, 3}}), M({{2}, {3}, {4}})), M({{1}, {1}})));
  EXPECT_FALSE(QRDecomposition(M({{1, 0}, {2, 0}})).FullRank());
}

TEST(Matrix, AgreesWithEigenOnRandomInput) {
  std::mt19937 random(7);
  for (int round = 0; round < 50; ++round) {
    int const n = 1 + round % 8;
    Matrix const square = RandomMatrix(random, n, n);
    Matrix const right = RandomMatrix(random, n, 2);
    EXPECT_LT((ToEigen(square.SolveFor(right)) - ToEigen(square).fullPivLu().solve(ToEigen(right))).norm(), 1e-8);

    auto const [lower, upper, order] = square.LUDecompose();
    Matrix const product = lower * upper;
    for (int i = 0; i < n; ++i) EXPECT_NEAR(product.Item(i, n - 1), square.Item(order[i], n - 1), 1e-12);

    Matrix const z = RandomMatrix(random, n + 10, n);
    Matrix const y = RandomMatrix(random, n + 10, 1);
    Matrix const fit = Matrix::Regress(z, y);
    Eigen::VectorXd const expected = ToEigen(z).colPivHouseholderQr().solve(ToEigen(y));
    EXPECT_LT((ToEigen(fit) - expected).norm(), 1e-9);
    EXPECT_NEAR(Matrix::STDerror(z, fit, y), (ToEigen(z) * expected - ToEigen(y)).norm() / std::sqrt(n + 9.0), 1e-9);

    QRDecomposition const qr(z);
    EXPECT_TRUE(qr.FullRank());
    EXPECT_TRUE(Matrix::MatrixEquals(qr.Q() * qr.R(), z, 1e-11));
    EXPECT_TRUE(Matrix::MatrixEquals(qr.Q().Transpose() * qr.Q(), Matrix::Identity(n), 1e-12));
  }
}

}  // namespace
}  // namespace Kavrel::Orvo
