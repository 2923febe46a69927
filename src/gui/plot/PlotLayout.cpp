#include "gui/plot/PlotLayout.h"

#include <QFontMetricsF>

namespace Kavrel::Orvo {

PlotLayout::PlotLayout(PlotModel const& model, QSizeF const& size)
    : Size(size), LegendFont(PlotFont(model.Legend.FontSize > 0 ? model.Legend.FontSize : model.DefaultFontSize)) {
  ScaleAxes(model);
  TitleArea = QRectF(0, 0, size.width(), model.Title.isEmpty() ? 0 : 1.8 * model.DefaultFontSize);
  double const legendHeight = PlaceLegend(model);
  bool const isLegendAbove = model.Legend.Position == PlotLegend::Place::AboveRight;

  // The height decides the vertical axes' labels, and those decide the width.
  auto const margin = [](double given, double needed) { return std::isnan(given) ? std::max(needed, 12.0) : given; };
  QMarginsF const& margins = model.PlotMargins;
  PlotArea.setTop(TitleArea.bottom() + (isLegendAbove ? legendHeight : 0) + margin(margins.top(), 0));
  Axes[XAxisIndex()].Place(0, size.width());
  PlotArea.setBottom(size.height() - margin(margins.bottom(), StackAxes(AxisPosition::Bottom)));
  for (AxisScale& scale : Axes) {
    if (scale.Axis.IsVertical()) scale.Place(PlotArea.bottom(), PlotArea.top());
  }
  PlotArea.setLeft(margin(margins.left(), StackAxes(AxisPosition::Left)));
  PlotArea.setRight(size.width() - margin(margins.right(), StackAxes(AxisPosition::Right)));
  for (AxisScale& scale : Axes) {
    if (!scale.Axis.IsVertical()) scale.Place(PlotArea.left(), PlotArea.right());
  }

  double legendWidth = 0;
  for (LegendEntry const& entry : Legend) legendWidth = std::max(legendWidth, entry.Bounds.right());
  constexpr double FromEdge = 14;  // a line at the edge, such as a marker over the graph, stays beside the legend
  QPointF const corner = isLegendAbove
                             ? QPointF(std::max(0.0, PlotArea.right() - FromEdge - legendWidth), TitleArea.bottom())
                             : PlotArea.topLeft() + QPointF(FromEdge, 6);
  for (LegendEntry& entry : Legend) entry.Bounds.translate(corner);
}

PlotTransform PlotLayout::For(QString const& yAxisKey) const {
  return {Size, PlotArea, Axes[XAxisIndex()], Axes[YAxisIndex(yAxisKey)]};
}

std::size_t PlotLayout::XAxisIndex() const {
  return std::ranges::find_if(Axes, [](AxisScale const& one) { return !one.Axis.IsVertical(); }) - Axes.begin();
}

std::size_t PlotLayout::YAxisIndex(QString const& key) const {
  auto const found = std::ranges::find_if(
      Axes, [&](AxisScale const& one) { return one.Axis.IsVertical() && (key.isEmpty() || one.Axis.Key == key); });
  return found != Axes.end() || key.isEmpty() ? found - Axes.begin() : YAxisIndex({});
}

void PlotLayout::ScaleAxes(PlotModel const& model) {
  for (PlotAxis const& axis : model.Axes) Axes.push_back({axis});
  if (XAxisIndex() == Axes.size()) Axes.push_back({{.Position = AxisPosition::Bottom}});
  if (YAxisIndex({}) == Axes.size()) Axes.push_back({{.Position = AxisPosition::Left}});

  std::vector<ValueRange> data(Axes.size());
  for (PlotSeries const* const series : model.Series.All()) {
    series->IncludeIn(data[XAxisIndex()], data[YAxisIndex(series->YAxisKey)]);
  }
  for (std::size_t i = 0; i < Axes.size(); ++i) {
    ValueRange const range = Axes[i].Axis.ActualRange(data[i]);
    Axes[i].ActualMinimum = range.Minimum;
    Axes[i].ActualMaximum = range.Maximum;
    if (!(Axes[i].Axis.FontSize > 0)) Axes[i].Axis.FontSize = model.DefaultFontSize;
  }
}

// In rows from (0, 0). Returns the height.
double PlotLayout::PlaceLegend(PlotModel const& model) {
  if (!model.Legend.IsVisible) return 0;
  QFontMetricsF const metrics(LegendFont);
  QPointF next;
  auto const add = [&](int series, double width) {
    if (next.x() > 0 && next.x() + width > Size.width()) next = {0, Legend.back().Bounds.bottom()};
    Legend.push_back({series, {next, QSizeF(width, metrics.height() + 2)}});
    next.rx() += width + 18;
  };
  if (!model.Legend.Title.isEmpty()) add(-1, metrics.horizontalAdvance(model.Legend.Title));
  for (std::size_t i = 0; i < model.Series.Count(); ++i) {
    PlotSeries const& series = model.Series[i];
    if (!series.RenderInLegend || series.Title.isEmpty()) continue;
    add(static_cast<int>(i), LegendSymbolWidth + 6 + metrics.horizontalAdvance(series.Title));
  }
  return Legend.empty() ? 0 : Legend.back().Bounds.bottom();
}

double PlotLayout::LabelExtent(AxisScale const& scale) {
  if (!scale.Axis.ShowLabels) return 0;
  QFontMetricsF const metrics(PlotFont(scale.Axis.FontSize));
  if (!scale.Axis.IsVertical()) return metrics.height();
  double width = 0;
  for (double const tick : scale.MajorTicks()) width = std::max(width, metrics.horizontalAdvance(scale.Label(tick)));
  return width;
}

// Puts the axes of one side next to each other. Returns the room that they need.
double PlotLayout::StackAxes(AxisPosition side) {
  double room = 0;
  for (AxisScale& scale : Axes) {
    PlotAxis const& axis = scale.Axis;
    if (axis.Position != side || !axis.IsVisible) continue;
    QFontMetricsF const metrics(PlotFont(axis.FontSize));
    double const title =
        axis.IsVertical() && !axis.IsTitleRotated ? metrics.horizontalAdvance(axis.Title) : metrics.height();
    double const needed =
        LabelDistance + LabelExtent(scale) + (axis.Title.isEmpty() ? 0 : std::max(0.0, axis.TitleDistance + title));
    scale.Offset = room > 0 ? room + LabelDistance : 0;
    room = scale.Offset + (axis.Width > 0 ? axis.Width : needed + 2);
  }
  return room;
}

}  // namespace Kavrel::Orvo
