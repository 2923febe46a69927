#pragma once

#include <QString>
#include <functional>
#include <span>
#include <stdexcept>
#include <vector>

namespace Kavrel::Orvo {

struct LUDecompositionResults;

class SingularMatrixException : public std::runtime_error {
 public:
  SingularMatrixException() : std::runtime_error("Invalid operation on a singular matrix.") {}
};

// Dense matrix of doubles for the small systems of the fits: at most a few dozen rows. Most of its functions are used
// only by ConstrainedLinearLeastSquares and by tests; measurements do not depend on those. Elements are accessed
// through Item, which checks the indices: matrices whose sizes do not match cause std::out_of_range.
class Matrix {
 public:
  using Condition = std::function<bool(double)>;
  struct Extreme {
    double Value;
    int Index;  // row * ColumnCount + column, -1 for an empty matrix
  };

  Matrix() : Matrix(3, 3) {}
  Matrix(int rows, int columns);

  static Matrix Identity(int size) { return Eye(size, size); }
  static Matrix Eye(int rows, int columns);
  static Matrix Zeros(int rows, int columns) { return Matrix(rows, columns); }
  static Matrix Ones(int rows, int columns);
  // The row lower, lower + 1, … upper.
  static Matrix Colon(int lower, int upper);
  static Matrix FromArray(std::span<double const> column);
  static Matrix FromDoubleArray(std::vector<std::vector<double>> const& rows);
  // The first row of a matrix with several columns, else its column.
  std::vector<double> ToArray() const;
  std::vector<std::vector<double>> ToDoubleArray() const;

  int RowCount() const { return m_RowCount; }
  int ColumnCount() const { return m_ColumnCount; }
  double& Item(int row, int column) { return m_Values[Position(row, column)]; }
  double Item(int row, int column) const { return m_Values[Position(row, column)]; }

  Matrix Transpose() const;
  Matrix GetColumnVector(int column) const;
  Matrix CopyVectorToColumn(Matrix const& vector, int column) const;
  Matrix Resize(int rows, int columns) const;
  // Writes all of `source` into `dest`, starting at the given position.
  static void CopyTo(Matrix& dest, Matrix const& source, int rowOffset, int columnOffset);
  // Fills all of `dest` from `source`, starting at the given position.
  static void CopyFill(Matrix& dest, Matrix const& source, int rowOffset, int columnOffset);

  Extreme Max() const;
  Extreme Min() const;
  // Row-major indices of the elements that meet the condition, as a column.
  Matrix Find(Condition const& condition) const;
  // 1 where the condition holds, else 0.
  Matrix BoolMatrix(Condition const& condition) const;
  bool All(Condition const& condition) const;
  bool IsEmpty() const { return m_RowCount == 0 || m_ColumnCount == 0; }
  static bool MatrixEquals(Matrix const& a, Matrix const& b, double tolerance = 1e-9);

  // The largest sum of absolute values over the rows.
  double OneNorm() const;
  double OneCond() const { return OneNorm() * Invert().OneNorm(); }
  // NaN unless this is a vector of either orientation.
  double EuclidianVectorNorm() const;
  // Not centred: the root of the sum of squares over n - 1.
  static double StandardDeviation(Matrix const& vector);
  // The standard error of a fit's residuals.
  static double STDerror(Matrix const& z, Matrix const& estimate, Matrix const& measured);
  // Least squares by the normal equations.
  static Matrix Regress(Matrix const& z, Matrix const& y);

  LUDecompositionResults LUDecompose() const;
  // Solves this * X = rightSides, column by column.
  Matrix SolveFor(Matrix const& rightSides) const;
  Matrix Invert() const { return SolveFor(Identity(m_RowCount)); }

  bool IsOnedimensional() const { return m_RowCount == 1 || m_ColumnCount == 1; }
  int VectorDimension() const;
  Matrix MakeRowVector() const;
  Matrix MakeColumnVector() const;
  static double VectorScalarProduct(Matrix const& first, Matrix const& second);
  static Matrix VectorCrossProduct(Matrix const& first, Matrix const& second);

  QString ToString() const;

 private:
  std::size_t Position(int row, int column) const {
    if (row < 0 || row >= m_RowCount || column < 0 || column >= m_ColumnCount) ThrowOutOfRange();
    return static_cast<std::size_t>(row) * m_ColumnCount + column;
  }
  [[noreturn]] static void ThrowOutOfRange();

  int m_RowCount;
  int m_ColumnCount;
  std::vector<double> m_Values;
};

Matrix operator+(Matrix const& left, Matrix const& right);
Matrix operator-(Matrix const& left, Matrix const& right);
Matrix operator*(Matrix const& left, Matrix const& right);
Matrix operator*(double factor, Matrix const& matrix);
Matrix operator*(Matrix const& matrix, double factor);
Matrix operator/(Matrix const& matrix, double divisor);
Matrix ElementWiseDivide(Matrix const& numerator, Matrix const& denominator);

// L * U is the matrix with its rows in the order of PivotArray; the diagonal of U is 1.
struct LUDecompositionResults {
  Matrix L, U;
  std::vector<int> PivotArray;
};

}  // namespace Kavrel::Orvo
