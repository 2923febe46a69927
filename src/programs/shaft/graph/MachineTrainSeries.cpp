/*
 * Turns the points of one series into screen shapes and reports the data range they cover. Both
 * paths read the points through the index operator, so the x offset counts in the axis range as
 * well as in the drawing. Render takes one tilt from the two ends on screen and sets the markers
 * square to the line with it.
 */
#include "programs/shaft/graph/MachineTrainSeries.h"

#include <QPainter>
#include <QtMath>

namespace Kavrel::Orvo::Shaft {

double MachineTrainSeries::AngleToHorizon(QPointF const& first, QPointF const& last) {
  double const angle = qRadiansToDegrees(std::atan2(first.y() - last.y(), first.x() - last.x()));
  // Folds the angle to the nearer horizontal. From (0, 0) to (10, 10) atan2 gives -135, which
  // becomes -45; the reverse gives 45, whose sign Render flips for a mirrored series.
  return angle > 90 ? 180 - angle : angle < -90 ? -180 - angle : angle;
}

void MachineTrainSeries::IncludeIn(ValueRange& x, ValueRange& y) const {
  for (int i = 0; i < Length(); ++i) {
    x.Include((*this)[i].x());
    y.Include((*this)[i].y());
  }
}

void MachineTrainSeries::Render(PlotCanvas const& canvas) const {
  using enum PointVisualization;
  if (!HasValues() || (FirstPointVisualization == None && LastPointVisualization == None)) return;
  std::vector<QPointF> shifted;
  for (int i = 0; i < Length(); ++i) shifted.push_back((*this)[i]);
  RenderPoints(canvas, shifted);

  double const tilt = AngleToHorizon(canvas.Transform(First()), canvas.Transform(Last())) * (IsMirrored ? -1 : 1);
  // Turns a shape by so many degrees about its origin, and moves it to a point of the series.
  auto const placed = [&](int index, double degrees) {
    QPointF const screen = canvas.Transform(shifted[index]);
    return QTransform::fromTranslate(screen.x(), screen.y()).rotate(degrees);
  };
  QPainter& painter = canvas.Painter;

  QPolygonF const foot({{0, 0}, {12.5, 17.73}, {-12.5, 17.73}});
  // An end that is not a Foot is skipped, so a coupling of two points gets no triangles.
  // SelectedFoot counts from the first foot drawn.
  int const firstFoot = FirstPointVisualization == Foot ? 0 : 1;
  for (int i = firstFoot; i < Length() - (LastPointVisualization == Foot ? 0 : 1); ++i) {
    QColor const color = i - firstFoot == SelectedFoot ? SelectionColor : canvas.ActualColor;
    painter.setPen(QPen(color, 1));
    painter.setBrush(color);
    painter.drawPolygon(placed(i, -tilt).map(foot));
    if (IsHorizontal) painter.drawPolygon(placed(i, 180 - tilt).map(foot));
  }

  QLineF const shaftEnd(-12, 0, 12, 0);
  painter.setPen(Pen(canvas));
  if (FirstPointVisualization == Coupling) painter.drawLine(placed(0, -90 - tilt).map(shaftEnd));
  if (LastPointVisualization == Coupling) painter.drawLine(placed(Length() - 1, -90 - tilt).map(shaftEnd));
}

}  // namespace Kavrel::Orvo::Shaft
