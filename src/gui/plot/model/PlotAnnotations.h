#pragma once

#include "gui/plot/model/PlotCanvas.h"

namespace Kavrel::Orvo {

enum class AnnotationLayer { BelowAxes, BelowSeries, AboveSeries };

// Something drawn into a plot that does not change the range of its axes.
struct PlotAnnotation {
  virtual ~PlotAnnotation() = default;

  AnnotationLayer Layer = AnnotationLayer::AboveSeries;
  // Empty: the first vertical axis.
  QString YAxisKey;

  virtual void Render(PlotCanvas const& canvas) const = 0;
};

// A line across the whole plot area, at one x (vertical) or one y (horizontal).
struct LineAnnotation : PlotAnnotation {
  Qt::Orientation Orientation = Qt::Horizontal;
  double Value = 0;
  QPen Pen;

  void Render(PlotCanvas const& canvas) const override;
};

// In data units. A NaN side reaches the edge of the plot area.
struct RectangleAnnotation : PlotAnnotation {
  double MinimumX = NAN, MaximumX = NAN, MinimumY = NAN, MaximumY = NAN;
  QColor Fill;

  void Render(PlotCanvas const& canvas) const override;
};

enum class PlotLengthUnit { Data, ScreenUnits, RelativeToViewport, RelativeToPlotArea };

struct PlotLength {
  double Value = 0;
  PlotLengthUnit Unit = PlotLengthUnit::ScreenUnits;
};

// Base of icons and templates: a rectangle at a position. It is not clipped to the plot area.
struct PlacedAnnotation : PlotAnnotation {
  // If one of the two is in data units, both are.
  PlotLength X{0.5, PlotLengthUnit::RelativeToPlotArea}, Y{0.5, PlotLengthUnit::RelativeToPlotArea};
  PlotLength OffsetX, OffsetY;
  // NaN: 50 screen units.
  PlotLength Width{NAN}, Height{NAN};
  // The side or corner of the rectangle that is at the position.
  Qt::Alignment Alignment = Qt::AlignCenter;
  // Not applied in drawing.
  double Opacity = 1;

  QRectF ActualBounds(PlotTransform const& plot) const;
  bool HitTest(PlotTransform const& plot, QPointF const& screen) const { return ActualBounds(plot).contains(screen); }

 protected:
  // On the screen, without the offset. Annotations that place themselves override it.
  virtual QPointF Position(PlotTransform const& plot) const;
  virtual QSizeF Size(PlotTransform const& plot) const;
};

struct IconAnnotation : PlacedAnnotation {
  QString Icon;  // key
  QColor FillBrush = ColorConstants::ActiveBrightAccent;
  // Invalid: no outline.
  QColor StrokeBrush;

  void Render(PlotCanvas const& canvas) const override;
};

// A subclass draws the content.
struct TemplateAnnotation : PlacedAnnotation {
  enum class AspectKind { Free, Square };
  AspectKind Aspect = AspectKind::Free;

  void Render(PlotCanvas const& canvas) const override { DrawTemplate(canvas.Painter, ActualBounds(canvas)); }

 protected:
  QSizeF Size(PlotTransform const& plot) const override;
  virtual void DrawTemplate(QPainter& painter, QRectF const& bounds) const = 0;
};

// A short text on a coloured tile.
struct BadgeAnnotation : TemplateAnnotation {
  QString Text;
  QColor Fill = ColorConstants::ActiveBrightAccent, TextColor = Qt::white;

 protected:
  void DrawTemplate(QPainter& painter, QRectF const& bounds) const override;
};

}  // namespace Kavrel::Orvo
