#include "gui/plot/model/PlotAnnotations.h"

#include <QPainter>
#include <QPainterPath>

#include "gui/framework/look/Icons.h"

namespace Kavrel::Orvo {
namespace {

double ScreenLength(PlotLength const& length, double viewport, double plotArea, double dataLength) {
  switch (length.Unit) {
    case PlotLengthUnit::Data:
      return dataLength;
    case PlotLengthUnit::RelativeToViewport:
      return length.Value * viewport;
    case PlotLengthUnit::RelativeToPlotArea:
      return length.Value * plotArea;
    default:
      return length.Value;
  }
}

QPointF ScreenVector(PlotTransform const& plot, PlotLength const& x, PlotLength const& y) {
  QPointF const data = plot.Transform({x.Value, y.Value}) - plot.Transform({0, 0});
  return {ScreenLength(x, plot.Size.width(), plot.PlotArea.width(), data.x()),
          ScreenLength(y, plot.Size.height(), plot.PlotArea.height(), -data.y())};
}

}  // namespace

void LineAnnotation::Render(PlotCanvas const& canvas) const {
  if (!std::isfinite(Value)) return;
  QRectF const& area = canvas.PlotArea;
  QPointF const at = canvas.Transform({Value, Value});
  canvas.Painter.setClipRect(area);
  canvas.Painter.setPen(Pen);
  canvas.Painter.drawLine(Orientation == Qt::Horizontal ? QLineF(area.left(), at.y(), area.right(), at.y())
                                                        : QLineF(at.x(), area.top(), at.x(), area.bottom()));
}

void RectangleAnnotation::Render(PlotCanvas const& canvas) const {
  AxisScale const &x = canvas.XAxis, &y = canvas.YAxis;
  QPointF const from(std::fmax(MinimumX, x.ActualMinimum), std::fmax(MinimumY, y.ActualMinimum));
  QPointF const to(std::fmin(MaximumX, x.ActualMaximum), std::fmin(MaximumY, y.ActualMaximum));
  canvas.Painter.fillRect(QRectF(canvas.Transform(from), canvas.Transform(to)).normalized() & canvas.PlotArea, Fill);
}

QPointF PlacedAnnotation::Position(PlotTransform const& plot) const {
  if (X.Unit == PlotLengthUnit::Data || Y.Unit == PlotLengthUnit::Data) return plot.Transform({X.Value, Y.Value});
  return ScreenVector(plot, X, Y) + QPointF(X.Unit == PlotLengthUnit::RelativeToPlotArea ? plot.PlotArea.left() : 0,
                                            Y.Unit == PlotLengthUnit::RelativeToPlotArea ? plot.PlotArea.top() : 0);
}

QSizeF PlacedAnnotation::Size(PlotTransform const& plot) const {
  auto const side = [](double length) { return std::isnan(length) ? 50 : std::abs(length); };
  QPointF const size = ScreenVector(plot, Width, Height);
  return {side(size.x()), side(size.y())};
}

QRectF PlacedAnnotation::ActualBounds(PlotTransform const& plot) const {
  QSizeF const size = Size(plot);
  double const left = Alignment & Qt::AlignRight ? 1 : Alignment & Qt::AlignHCenter ? 0.5 : 0;
  double const above = Alignment & Qt::AlignBottom ? 1 : Alignment & Qt::AlignVCenter ? 0.5 : 0;
  QPointF const position = Position(plot) + ScreenVector(plot, OffsetX, OffsetY);
  return {position - QPointF(left * size.width(), above * size.height()), size};
}

void IconAnnotation::Render(PlotCanvas const& canvas) const {
  if (!canvas.IconGlyphs || Icon.isEmpty()) return;
  QRectF const bounds = ActualBounds(canvas);
  QPainterPath glyph;
  glyph.addText(0, 0, PlotFont(std::min(bounds.width(), bounds.height()), "Material Design Icons"),
                canvas.IconGlyphs->Glyph(Icon));
  canvas.Painter.translate(bounds.center() - glyph.boundingRect().center());
  canvas.Painter.setPen(StrokeBrush.isValid() ? QPen(StrokeBrush) : QPen(Qt::NoPen));
  canvas.Painter.setBrush(FillBrush);
  canvas.Painter.drawPath(glyph);
}

QSizeF TemplateAnnotation::Size(PlotTransform const& plot) const {
  QSizeF const size = PlacedAnnotation::Size(plot);
  return Aspect == AspectKind::Square ? size.boundedTo(size.transposed()) : size;
}

void BadgeAnnotation::DrawTemplate(QPainter& painter, QRectF const& bounds) const {
  painter.setPen(Qt::NoPen);
  painter.setBrush(Fill);
  painter.drawRoundedRect(bounds, 5, 5);
  QFont font = PlotFont(0.72 * bounds.height());
  font.setWeight(QFont::Medium);
  painter.setFont(font);
  painter.setPen(TextColor);
  painter.drawText(bounds, Qt::AlignCenter | Qt::TextDontClip, Text);
}

}  // namespace Kavrel::Orvo
