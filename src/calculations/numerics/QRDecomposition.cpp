#include "calculations/numerics/QRDecomposition.h"

#include <algorithm>
#include <cmath>

namespace Kavrel::Orvo {
namespace {

// Applies the reflection held in column k of qr to one column of the target.
void Reflect(Matrix const& qr, int k, Matrix& target, int column) {
  double sum = 0;
  for (int i = k; i < qr.RowCount(); ++i) sum += qr.Item(i, k) * target.Item(i, column);
  double const factor = -sum / qr.Item(k, k);
  for (int i = k; i < qr.RowCount(); ++i) target.Item(i, column) += factor * qr.Item(i, k);
}

}  // namespace

QRDecomposition::QRDecomposition(Matrix const& a) : m_QR(a) {
  int const m = a.RowCount();
  int const n = a.ColumnCount();
  for (int k = 0; k < n; ++k) {
    double length = 0;
    for (int i = k; i < m; ++i) length = Hypot(length, m_QR.Item(i, k));
    if (length != 0) {
      if (m_QR.Item(k, k) < 0) length = -length;
      for (int i = k; i < m; ++i) m_QR.Item(i, k) /= length;
      m_QR.Item(k, k) += 1;
      for (int j = k + 1; j < n; ++j) Reflect(m_QR, k, m_QR, j);
    }
    m_Rdiag.push_back(-length);
  }
}

bool QRDecomposition::FullRank() const {
  return std::ranges::none_of(m_Rdiag, [](double value) { return value == 0; });
}

Matrix QRDecomposition::H() const {
  Matrix h = m_QR;
  for (int i = 0; i < h.RowCount(); ++i) {
    for (int j = i + 1; j < h.ColumnCount(); ++j) h.Item(i, j) = 0;
  }
  return h;
}

Matrix QRDecomposition::R() const {
  int const n = m_QR.ColumnCount();
  Matrix r(n, n);
  for (int i = 0; i < n; ++i) {
    r.Item(i, i) = m_Rdiag[i];
    for (int j = i + 1; j < n; ++j) r.Item(i, j) = m_QR.Item(i, j);
  }
  return r;
}

Matrix QRDecomposition::Q() const {
  int const n = m_QR.ColumnCount();
  Matrix q(m_QR.RowCount(), n);
  for (int k = n - 1; k >= 0; --k) {
    q.Item(k, k) = 1;
    for (int j = k; j < n; ++j) {
      if (m_QR.Item(k, k) != 0) Reflect(m_QR, k, q, j);
    }
  }
  return q;
}

double QRDecomposition::Hypot(double a, double b) {
  if (std::abs(a) > std::abs(b)) return std::abs(a) * std::sqrt((b / a) * (b / a) + 1);
  return b == 0 ? std::abs(a) : std::abs(b) * std::sqrt((a / b) * (a / b) + 1);
}

}  // namespace Kavrel::Orvo
