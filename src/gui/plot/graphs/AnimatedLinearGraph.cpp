#include "gui/plot/graphs/AnimatedLinearGraph.h"

#include "gui/framework/look/Sizes.h"

namespace Kavrel::Orvo {

AnimatedLinearGraph::AnimatedLinearGraph(double yMin, double yMax) : m_YMin(yMin), m_YMax(yMax) {
  constexpr double ViewUnitsPerInch = 189;  // of the display unit's screen
  Model.PlotMargins = {22 * ViewUnitsPerInch / 72, 0, 0, 0};
  Model.Axes = {{.Position = AxisPosition::Bottom, .Minimum = 0, .ShowLabels = false},
                {.Minimum = yMin,
                 .Maximum = yMax,
                 .FontSize = FontSizes::TableBody,
                 .ExtraGridlines = {0},
                 .ExtraGridline = QPen(QColor(150, 150, 150), 2)}};
  auto& line = Model.Series.Add<LineSeries>();
  line.Color = ColorConstants::OkBright;
  line.StrokeThickness = 3;
  line.LineJoin = Qt::MiterJoin;
  line.MinimumSegmentLength = 4;
}

void AnimatedLinearGraph::AddPoint(QPointF const& point) {
  Model.Series[0].Points.push_back(point);
  InvalidatePlot();
}

void AnimatedLinearGraph::Clear() {
  Model.Series[0].Points.clear();
  YAxis().Minimum = m_YMin;
  YAxis().Maximum = m_YMax;
  InvalidatePlot();
}

void SoftfootAnimatedLinearGraph::AddPoint(double yValue) {
  if (Points().empty()) m_YZero = yValue;
  double const y = yValue - m_YZero;
  if (y >= YAxis().Maximum)
    YAxis().Maximum += m_YMax;
  else if (y <= YAxis().Minimum)
    YAxis().Minimum += m_YMin;
  AnimatedLinearGraph::AddPoint({static_cast<double>(Points().size()), y});
}

}  // namespace Kavrel::Orvo
