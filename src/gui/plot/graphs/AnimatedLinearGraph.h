#pragma once

#include "gui/plot/PlotVM.h"

namespace Kavrel::Orvo {

// A small live line graph with a fixed range of values.
class AnimatedLinearGraph : public PlotVM {
  Q_OBJECT

 public:
  AnimatedLinearGraph(double yMin, double yMax);

  void AddPoint(QPointF const& point);
  // Removes all points and restores the range.
  void Clear();
  std::vector<QPointF> const& Points() const { return Model.Series[0].Points; }

 protected:
  PlotAxis& YAxis() { return Model.Axes[1]; }

  double const m_YMin, m_YMax;
};

// Plots readings relative to the first one, and widens its range by one step when a reading reaches an end.
class SoftfootAnimatedLinearGraph : public AnimatedLinearGraph {
  Q_OBJECT

 public:
  using AnimatedLinearGraph::AnimatedLinearGraph;

  void AddPoint(double yValue);

 private:
  double m_YZero = 0;
};

}  // namespace Kavrel::Orvo
