/*
 * Thins a line while it grows: Add merges values into the last point until the fold width is
 * reached, and Reduce halves the stored points and doubles the width for later ones.
 */
#include "programs/trend/graphs/DataDecimator.h"

namespace Kavrel::Orvo::Tremora {

void DataDecimator::Add(double x, double y) {
  if (m_Folded == 0) {
    m_Points->emplace_back(x, y);
  } else {
    m_Points->back() = {x, m_Aggregate(m_Points->back().y(), y)};
  }
  m_Folded = (m_Folded + 1) % m_FoldWidth;
}

void DataDecimator::Reduce() {
  std::vector<QPointF>& points = *m_Points;
  if (std::size_t const pairs = points.size() / 2; pairs > 0) {
    for (std::size_t i = 0; i < pairs; ++i) {
      QPointF const first = points[2 * i], second = points[2 * i + 1];
      // Works in place: i never passes 2 * i, so no unread point is overwritten.
      points[i] = {(first.x() + second.x()) / 2, m_Aggregate(first.y(), second.y())};
    }
    // An odd point joins the last pair.
    if (points.size() % 2 == 1) points[pairs - 1].setY(m_Aggregate(points[pairs - 1].y(), points.back().y()));
    points.resize(pairs);
  }
  m_FoldWidth *= 2;
  // The next value opens a new point, even if the last one was not full.
  m_Folded = 0;
}

}  // namespace Kavrel::Orvo::Tremora
