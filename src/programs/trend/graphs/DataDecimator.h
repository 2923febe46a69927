#pragma once

#include <QPointF>
#include <vector>

namespace Kavrel::Orvo::Tremora {

// Folds several values into each point of a line, by their minimum or maximum.
class DataDecimator {
 public:
  using Aggregate = double (*)(double, double);

  // `foldWidth` values make one point. The list must live as long.
  DataDecimator(std::vector<QPointF>& points, int foldWidth, Aggregate aggregate)
      : m_Points(&points), m_Aggregate(aggregate), m_FoldWidth(foldWidth) {}

  // A point has the x of its newest value.
  void Add(double x, double y);
  // Joins the points in pairs, and doubles the fold width. No value is lost.
  void Reduce();

 private:
  std::vector<QPointF>* m_Points;
  Aggregate m_Aggregate;
  int m_FoldWidth;
  int m_Folded = 0;  // values in the last point; 0 when that point is closed
};

}  // namespace Kavrel::Orvo::Tremora
