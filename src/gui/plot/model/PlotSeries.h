#pragma once

#include <span>

#include "gui/plot/model/PlotCanvas.h"

namespace Kavrel::Orvo {

// Points in data units and the way they are drawn. A point that is not finite leaves a gap.
struct PlotSeries {
  virtual ~PlotSeries() = default;

  QString Title;
  bool RenderInLegend = true;
  // Empty: the first vertical axis.
  QString YAxisKey;
  // Invalid: the plot chooses one.
  QColor Color;
  std::vector<QPointF> Points;

  // Widens the ranges that automatic axes must show.
  virtual void IncludeIn(ValueRange& x, ValueRange& y) const;
  virtual void Render(PlotCanvas const& canvas) const = 0;
  virtual void RenderLegend(PlotCanvas const& canvas, QRectF const& box) const = 0;
};

// A circle at each point.
struct PlotMarker {
  bool IsVisible = false;
  double Size = 3;  // radius
  // Invalid: the colour of the series.
  QColor Fill{};
  QPen Stroke{Qt::NoPen};

  void Render(PlotCanvas const& canvas, QPointF const& screen) const;
};

struct ScatterSeries : PlotSeries {
  PlotMarker Marker{.IsVisible = true};

  void Render(PlotCanvas const& canvas) const override;
  void RenderLegend(PlotCanvas const& canvas, QRectF const& box) const override;
};

struct LineSeries : PlotSeries {
  double StrokeThickness = 2;
  Qt::PenStyle LineStyle = Qt::SolidLine;
  Qt::PenJoinStyle LineJoin = Qt::RoundJoin;
  // The line skips points that are closer than this on the screen.
  double MinimumSegmentLength = 2;
  PlotMarker Marker;

  void Render(PlotCanvas const& canvas) const override { RenderPoints(canvas, Points); }
  void RenderLegend(PlotCanvas const& canvas, QRectF const& box) const override;

 protected:
  QPen Pen(PlotCanvas const& canvas) const;
  // Line and markers, clipped to the plot area.
  void RenderPoints(PlotCanvas const& canvas, std::span<QPointF const> points) const;
};

// The line of f from one x to another, both included.
LineSeries FunctionSeries(std::function<double(double)> const& f, double from, double to, double step);

// Fills the area between the lines of Points and Points2.
struct AreaSeries : LineSeries {
  std::vector<QPointF> Points2;

  void IncludeIn(ValueRange& x, ValueRange& y) const override;
  void Render(PlotCanvas const& canvas) const override;
};

// A column from 0 to each point's y; x is the category. The column series of a plot stand side by side.
struct ColumnSeries : PlotSeries {
  double StrokeThickness = 0;

  void IncludeIn(ValueRange& x, ValueRange& y) const override;
  void Render(PlotCanvas const& canvas) const override;
  void RenderLegend(PlotCanvas const& canvas, QRectF const& box) const override;
};

}  // namespace Kavrel::Orvo
