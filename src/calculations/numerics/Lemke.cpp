#include "calculations/numerics/Lemke.h"

#include <algorithm>
#include <limits>
#include <numeric>

namespace Kavrel::Orvo {

Lemke::Lemke(Matrix const& m, Matrix const& q) {
  int const n = q.RowCount();
  if (m.RowCount() != n || m.ColumnCount() != n) {
    m_Err = Errors::MatricesNotCompatible;
  } else if (q.All([](double value) { return value >= 0; })) {
    m_Z = Matrix(n, 1);
    m_Err = Errors::SolutionFound;
  } else {
    Pivot(m, q);
  }
}

// Variables are numbered: 0 … n - 1 the z, n … 2n - 1 the w, 2n the artificial one.
void Lemke::Pivot(Matrix const& m, Matrix const& q) {
  int const n = q.RowCount();
  int const artificial = 2 * n;
  Matrix const slackColumns = Matrix::Identity(n) * -1;
  Matrix basis = slackColumns;
  Matrix x = q;
  std::vector<int> basic(n);
  std::iota(basic.begin(), basic.end(), n);

  auto const [entry, first] = (x * -1).Max();
  if (first < 0) return;
  int leaving = std::exchange(basic[first], artificial);
  Matrix const negative = x.BoolMatrix([](double value) { return value < 0; });
  x = x + entry * negative;
  x.Item(first, 0) = entry;
  basis = basis.CopyVectorToColumn(basis * negative * -1, first);

  int const limit = std::min(1000, 50 * n);
  for (int i = 0; i < limit && leaving != artificial; ++i) {
    int const entering = leaving < n ? leaving + n : leaving - n;
    Matrix const column = entering < n ? m.GetColumnVector(entering) : slackColumns.GetColumnVector(entering - n);
    Matrix const d = basis.SolveFor(column);
    int const place = ChooseLeaving(x, d, basic, artificial);
    if (place < 0) {
      m_Err = Errors::UnboundedRayTermination;
      return;
    }
    double const ratio = x.Item(place, 0) / d.Item(place, 0);
    x = x - ratio * d;
    x.Item(place, 0) = ratio;
    basis = basis.CopyVectorToColumn(column, place);
    leaving = std::exchange(basic[place], entering);
  }
  if (leaving != artificial) {
    m_Err = Errors::MaximumIterationsExceeded;
    return;
  }
  m_Err = Errors::SolutionFound;
  m_Z = Matrix(n, 1);
  for (int i = 0; i < n; ++i) {
    if (basic[i] < n) m_Z.Item(basic[i], 0) = x.Item(i, 0);
  }
}

// The position in the basis that becomes free, -1 when the entering variable may grow without bound.
int Lemke::ChooseLeaving(Matrix const& x, Matrix const& d, std::vector<int> const& basic, int artificial) {
  double const smallestPivot = 1e-8;
  double const zeroTolerance = 1e-5;
  double theta = std::numeric_limits<double>::infinity();
  for (int i = 0; i < d.RowCount(); ++i) {
    if (d.Item(i, 0) > smallestPivot) theta = std::min(theta, (x.Item(i, 0) + zeroTolerance) / d.Item(i, 0));
  }
  std::vector<int> best;
  for (int i = 0; i < d.RowCount(); ++i) {
    if (!(d.Item(i, 0) > smallestPivot && x.Item(i, 0) / d.Item(i, 0) <= theta)) continue;
    if (basic[i] == artificial) return i;
    if (!best.empty() && d.Item(i, 0) > d.Item(best.front(), 0)) best.clear();
    if (best.empty() || d.Item(i, 0) == d.Item(best.front(), 0)) best.push_back(i);
  }
  if (best.empty()) return -1;
  return best[std::uniform_int_distribution<std::size_t>(0, best.size() - 1)(m_Random)];
}

}  // namespace Kavrel::Orvo
