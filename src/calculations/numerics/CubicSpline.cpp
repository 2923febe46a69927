#include "calculations/numerics/CubicSpline.h"

#include <algorithm>
#include <stdexcept>

namespace Kavrel::Orvo {

CubicSpline::CubicSpline(std::vector<double> x, std::vector<double> y, double startSlope, double endSlope)
    : m_X(std::move(x)), m_Y(std::move(y)), m_Curvature(m_X.size()) {
  std::size_t const count = m_X.size();
  if (count < 2 || m_Y.size() != count) throw std::invalid_argument("A spline needs at least two points.");
  if (std::ranges::adjacent_find(m_X, [](double a, double b) { return !(a < b); }) != m_X.end()) {
    throw std::invalid_argument("The x values of a spline must rise.");
  }

  // Equal slopes on both sides of each point give a tridiagonal system: eliminate forwards, substitute backwards.
  std::vector<double> upper(count);
  double widthBefore = 0, slopeBefore = startSlope;
  for (std::size_t i = 0; i < count; ++i) {
    bool const isLast = i + 1 == count;
    double const width = isLast ? 0 : m_X[i + 1] - m_X[i];
    double const slope = isLast ? endSlope : (m_Y[i + 1] - m_Y[i]) / width;
    double const diagonal = 2 * (widthBefore + width) - (i > 0 ? widthBefore * upper[i - 1] : 0);
    upper[i] = width / diagonal;
    m_Curvature[i] = (6 * (slope - slopeBefore) - (i > 0 ? widthBefore * m_Curvature[i - 1] : 0)) / diagonal;
    widthBefore = width;
    slopeBefore = slope;
  }
  for (std::size_t i = count - 1; i-- > 0;) m_Curvature[i] -= upper[i] * m_Curvature[i + 1];
}

CubicSpline::Point CubicSpline::At(double x) const {
  auto const i = static_cast<std::size_t>(std::upper_bound(m_X.begin() + 1, m_X.end() - 1, x) - m_X.begin()) - 1;
  double const width = m_X[i + 1] - m_X[i];
  double const second = m_Curvature[i];
  double const third = (m_Curvature[i + 1] - second) / width;
  double const first = (m_Y[i + 1] - m_Y[i]) / width - width * (2 * second + m_Curvature[i + 1]) / 6;
  double const d = x - m_X[i];
  return {m_Y[i] + d * (first + d * (second / 2 + d * third / 6)), first + d * (second + d * third / 2),
          second + d * third};
}

}  // namespace Kavrel::Orvo
