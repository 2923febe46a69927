#pragma once

#include "gui/plot/model/PlotSeries.h"

namespace Kavrel::Orvo::Shaft {

// What the first or last point of a series represents.
enum class PointVisualization { Coupling, Foot, None };

// One machine or coupling of the train graph: a line with a triangle at each foot and a bar at each shaft end.
struct MachineTrainSeries : LineSeries {
  static constexpr QColor SelectionColor{255, 165, 0};

  // With None at both ends nothing is drawn.
  PointVisualization FirstPointVisualization = PointVisualization::Coupling;
  PointVisualization LastPointVisualization = PointVisualization::Coupling;
  // Seen from above: each foot is drawn on both sides of the line.
  bool IsHorizontal = true;
  bool IsMirrored = false;
  // Moves the whole series along the x axis, in data units.
  double DataSpaceXOffset = 0;
  // Among the foot points.
  int SelectedFoot = 0;
  bool IsUnknown = false;

  int Length() const { return static_cast<int>(Points.size()); }
  // These include the offset.
  QPointF operator[](int index) const { return Points.at(index) + QPointF(DataSpaceXOffset, 0); }
  QPointF First() const { return (*this)[0]; }
  QPointF Last() const { return (*this)[Length() - 1]; }
  // False while the result is missing, which is NaN. Nothing is drawn then.
  bool HasValues() const { return !Points.empty() && std::isfinite(First().y() + Last().y()); }

  // Of the line through two screen points: -90 to 90 degrees.
  static double AngleToHorizon(QPointF const& first, QPointF const& last);

  void IncludeIn(ValueRange& x, ValueRange& y) const override;
  void Render(PlotCanvas const& canvas) const override;
};

}  // namespace Kavrel::Orvo::Shaft
