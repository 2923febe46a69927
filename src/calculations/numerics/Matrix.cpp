#include "calculations/numerics/Matrix.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo {
namespace {

// A matrix of the given size with each element from (row, column).
template <class Element>
Matrix Build(int rows, int columns, Element element) {
  Matrix result(rows, columns);
  for (int row = 0; row < rows; ++row) {
    for (int column = 0; column < columns; ++column) result.Item(row, column) = element(row, column);
  }
  return result;
}

}  // namespace

Matrix::Matrix(int rows, int columns)
    : m_RowCount(rows), m_ColumnCount(columns), m_Values(static_cast<std::size_t>(rows) * columns) {}

void Matrix::ThrowOutOfRange() { throw std::out_of_range("Matrix index out of range."); }

Matrix Matrix::Eye(int rows, int columns) {
  return Build(rows, columns, [](int row, int column) { return row == column ? 1.0 : 0.0; });
}

Matrix Matrix::Ones(int rows, int columns) {
  return Build(rows, columns, [](int, int) { return 1.0; });
}

Matrix Matrix::Colon(int lower, int upper) {
  return Build(1, upper - lower + 1, [&](int, int column) { return lower + column; });
}

Matrix Matrix::FromArray(std::span<double const> column) {
  return Build(static_cast<int>(column.size()), 1, [&](int row, int) { return column[row]; });
}

Matrix Matrix::FromDoubleArray(std::vector<std::vector<double>> const& rows) {
  int const columns = rows.empty() ? 0 : static_cast<int>(rows.front().size());
  return Build(static_cast<int>(rows.size()), columns, [&](int row, int column) { return rows[row].at(column); });
}

std::vector<double> Matrix::ToArray() const { return ColumnCount() > 1 ? ToDoubleArray().at(0) : m_Values; }

std::vector<std::vector<double>> Matrix::ToDoubleArray() const {
  std::vector<std::vector<double>> rows;
  for (auto at = m_Values.begin(); std::ssize(rows) < m_RowCount; at += m_ColumnCount) {
    rows.emplace_back(at, at + m_ColumnCount);
  }
  return rows;
}

Matrix Matrix::Transpose() const {
  return Build(m_ColumnCount, m_RowCount, [&](int row, int column) { return Item(column, row); });
}

Matrix Matrix::GetColumnVector(int column) const {
  return Build(m_RowCount, 1, [&](int row, int) { return Item(row, column); });
}

Matrix Matrix::CopyVectorToColumn(Matrix const& vector, int column) const {
  Matrix result = *this;
  for (int row = 0; row < vector.RowCount(); ++row) result.Item(row, column) = vector.Item(row, 0);
  return result;
}

Matrix Matrix::Resize(int rows, int columns) const {
  return Build(rows, columns, [&](int row, int column) { return Item(row, column); });
}

void Matrix::CopyTo(Matrix& dest, Matrix const& source, int rowOffset, int columnOffset) {
  for (int row = 0; row < source.RowCount(); ++row) {
    for (int column = 0; column < source.ColumnCount(); ++column) {
      dest.Item(rowOffset + row, columnOffset + column) = source.Item(row, column);
    }
  }
}

void Matrix::CopyFill(Matrix& dest, Matrix const& source, int rowOffset, int columnOffset) {
  dest = Build(dest.RowCount(), dest.ColumnCount(),
               [&](int row, int column) { return source.Item(rowOffset + row, columnOffset + column); });
}

Matrix::Extreme Matrix::Max() const {
  Extreme best{-std::numeric_limits<double>::infinity(), -1};
  for (int i = 0; i < std::ssize(m_Values); ++i) {
    if (m_Values[i] > best.Value) best = {m_Values[i], i};
  }
  return best;
}

Matrix::Extreme Matrix::Min() const {
  auto const [value, index] = (*this * -1).Max();
  return {-value, index};
}

Matrix Matrix::Find(Condition const& condition) const {
  std::vector<double> found;
  for (int i = 0; i < std::ssize(m_Values); ++i) {
    if (condition(m_Values[i])) found.push_back(i);
  }
  return FromArray(found);
}

Matrix Matrix::BoolMatrix(Condition const& condition) const {
  return Build(m_RowCount, m_ColumnCount,
               [&](int row, int column) { return condition(Item(row, column)) ? 1.0 : 0.0; });
}

bool Matrix::All(Condition const& condition) const { return std::ranges::all_of(m_Values, condition); }

bool Matrix::MatrixEquals(Matrix const& a, Matrix const& b, double tolerance) {
  return a.RowCount() == b.RowCount() && a.ColumnCount() == b.ColumnCount() &&
         (a - b).All([&](double difference) { return std::abs(difference) <= tolerance; });
}

double Matrix::OneNorm() const {
  double largest = -std::numeric_limits<double>::infinity();
  for (int row = 0; row < m_RowCount; ++row) {
    double sum = 0;
    for (int column = 0; column < m_ColumnCount; ++column) sum += std::abs(Item(row, column));
    largest = std::max(largest, sum);
  }
  return largest;
}

double Matrix::EuclidianVectorNorm() const {
  if (m_RowCount >= 2 && m_ColumnCount >= 2) return std::numeric_limits<double>::quiet_NaN();
  return std::sqrt(std::inner_product(m_Values.begin(), m_Values.end(), m_Values.begin(), 0.0));
}

double Matrix::StandardDeviation(Matrix const& vector) {
  return vector.EuclidianVectorNorm() / std::sqrt(std::max(vector.RowCount(), vector.ColumnCount()) - 1.0);
}

double Matrix::STDerror(Matrix const& z, Matrix const& estimate, Matrix const& measured) {
  return StandardDeviation(z * estimate - measured);
}

Matrix Matrix::Regress(Matrix const& z, Matrix const& y) {
  Matrix const transposed = z.Transpose();
  return (transposed * z).SolveFor(transposed * y);
}

// Crout's form with scaled partial pivoting. A zero pivot in a row with other elements is not detected here: it gives
// infinite or NaN elements, which callers check for.
LUDecompositionResults Matrix::LUDecompose() const {
  int const n = m_RowCount;
  std::vector<int> order(n);
  std::iota(order.begin(), order.end(), 0);
  Matrix work = *this;
  Matrix lower(n, m_ColumnCount);

  for (int j = 0; j < n; ++j) {
    int pivot = j;
    double bestRatio = -1;
    for (int k = j; k < n; ++k) {
      double scale = 0;
      for (int l = j; l < m_ColumnCount; ++l) scale += std::abs(work.Item(order[k], l));
      if (scale == 0) throw SingularMatrixException();
      double const ratio = std::abs(work.Item(order[k], j)) / scale;
      if (ratio > bestRatio) {
        bestRatio = ratio;
        pivot = k;
      }
    }
    std::swap(order[j], order[pivot]);

    int const top = order[j];
    double const diagonal = work.Item(top, j);
    lower.Item(top, j) = diagonal;
    work.Item(top, j) = 1;
    for (int l = 0; l < j; ++l) work.Item(top, l) = 0;
    for (int l = j + 1; l < m_ColumnCount; ++l) work.Item(top, l) /= diagonal;

    for (int k = j + 1; k < n; ++k) {
      int const row = order[k];
      double const factor = work.Item(row, j);
      lower.Item(row, j) = factor;
      for (int l = 0; l <= j; ++l) work.Item(row, l) = 0;
      for (int l = j + 1; l < m_ColumnCount; ++l) work.Item(row, l) -= factor * work.Item(top, l);
    }
  }
  auto const inOrder = [&](Matrix const& matrix) {
    return Build(n, n, [&](int row, int column) { return matrix.Item(order[row], column); });
  };
  return {inOrder(lower), inOrder(work), order};
}

Matrix Matrix::SolveFor(Matrix const& rightSides) const {
  auto const [lower, upper, order] = LUDecompose();
  Matrix result(m_ColumnCount, rightSides.ColumnCount());
  for (int column = 0; column < rightSides.ColumnCount(); ++column) {
    for (int i = 0; i < m_RowCount; ++i) {
      double sum = 0;
      for (int k = 0; k < i; ++k) sum += lower.Item(i, k) * result.Item(k, column);
      result.Item(i, column) = (rightSides.Item(order[i], column) - sum) / lower.Item(i, i);
    }
    for (int i = m_RowCount - 2; i >= 0; --i) {
      double sum = 0;
      for (int k = i + 1; k < m_RowCount; ++k) sum += upper.Item(i, k) * result.Item(k, column);
      result.Item(i, column) -= sum;
    }
  }
  return result;
}

int Matrix::VectorDimension() const {
  if (!IsOnedimensional()) throw std::runtime_error("The matrix must be one-dimensional.");
  return std::max(m_RowCount, m_ColumnCount);
}

Matrix Matrix::MakeRowVector() const {
  Matrix row(1, VectorDimension());
  row.m_Values = m_Values;
  return row;
}

Matrix Matrix::MakeColumnVector() const {
  Matrix column(VectorDimension(), 1);
  column.m_Values = m_Values;
  return column;
}

double Matrix::VectorScalarProduct(Matrix const& first, Matrix const& second) {
  if (!first.IsOnedimensional() || !second.IsOnedimensional()) {
    throw std::runtime_error("Both vectors must be one-dimensional for vector scalar product.");
  }
  if (first.VectorDimension() != second.VectorDimension()) {
    throw std::runtime_error("Vectors must have equal lengths for vector scalar product.");
  }
  return std::inner_product(first.m_Values.begin(), first.m_Values.end(), second.m_Values.begin(), 0.0);
}

Matrix Matrix::VectorCrossProduct(Matrix const& first, Matrix const& second) {
  if (first.VectorDimension() != 3 || second.VectorDimension() != 3) {
    throw std::runtime_error("Both vectors must have three elements for vector cross product.");
  }
  auto const& a = first.m_Values;
  auto const& b = second.m_Values;
  Matrix result(1, 3);
  result.m_Values = {a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]};
  return result;
}

QString Matrix::ToString() const {
  QString text;
  for (int row = 0; row < m_RowCount; ++row) {
    for (int column = 0; column < m_ColumnCount; ++column) text += Format(u"{0}\t", Item(row, column));
    text += u'\n';
  }
  return text;
}

Matrix operator+(Matrix const& left, Matrix const& right) {
  return Build(left.RowCount(), left.ColumnCount(),
               [&](int row, int column) { return left.Item(row, column) + right.Item(row, column); });
}

Matrix operator-(Matrix const& left, Matrix const& right) {
  return Build(left.RowCount(), left.ColumnCount(),
               [&](int row, int column) { return left.Item(row, column) - right.Item(row, column); });
}

Matrix operator*(Matrix const& left, Matrix const& right) {
  return Build(left.RowCount(), right.ColumnCount(), [&](int row, int column) {
    double sum = 0;
    for (int k = 0; k < right.RowCount(); ++k) sum += left.Item(row, k) * right.Item(k, column);
    return sum;
  });
}

Matrix operator*(double factor, Matrix const& matrix) { return matrix * factor; }

Matrix operator*(Matrix const& matrix, double factor) {
  return Build(matrix.RowCount(), matrix.ColumnCount(),
               [&](int row, int column) { return matrix.Item(row, column) * factor; });
}

Matrix operator/(Matrix const& matrix, double divisor) {
  return Build(matrix.RowCount(), matrix.ColumnCount(),
               [&](int row, int column) { return matrix.Item(row, column) / divisor; });
}

Matrix ElementWiseDivide(Matrix const& numerator, Matrix const& denominator) {
  return Build(numerator.RowCount(), numerator.ColumnCount(),
               [&](int row, int column) { return numerator.Item(row, column) / denominator.Item(row, column); });
}

}  // namespace Kavrel::Orvo
