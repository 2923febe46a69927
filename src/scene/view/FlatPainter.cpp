#include "scene/view/FlatPainter.h"

#include <QPainter>

#include "foundation/types/ColorConstants.h"
#include "gui/framework/look/Icons.h"

namespace Kavrel::Orvo::FlatPainter {
namespace {

QFont FontOf(char const* family, double size, QFont::Weight weight = QFont::Normal) {
  QFont font(family, -1, weight);
  font.setPixelSize(qRound(size));
  font.setHintingPreference(QFont::PreferNoHinting);
  return font;
}

// Report pictures are made without a QML engine, and so without its table of icons.
QString GlyphOf(QString const& key) {
  static Icons const icons(Icons::Table());
  return key.isEmpty() ? QString() : icons.Glyph(key);
}

void PaintArrow(QPainter& painter, QLineF const& line, double weight) {
  if (line.length() < 1) return;
  QPointF const along = (line.p2() - line.p1()) / line.length() * std::min(11 * weight, line.length() / 2.2);
  QPointF const across = QPointF(-along.y(), along.x()) * 0.38;
  painter.setPen(QPen(ColorConstants::Ink, 1.5 * weight, Qt::SolidLine, Qt::FlatCap));
  painter.drawLine(line.p1() + along / 2, line.p2() - along / 2);
  painter.setPen(Qt::NoPen);
  painter.setBrush(ColorConstants::Ink);
  painter.drawPolygon(QPolygonF{line.p1(), line.p1() + along + across, line.p1() + along - across});
  painter.drawPolygon(QPolygonF{line.p2(), line.p2() - along + across, line.p2() - along - across});
}

// Drawn at full size under a scaled painter, since font sizes are whole pixels.
void PaintPlate(QPainter& painter, QPointF centre, ScenePlate const& plate, double weight) {
  constexpr double height = 36, padding = 10;
  QFont const textFont = FontOf("Roboto", 20, QFont::Medium), iconFont = FontOf("Material Design Icons", 24);
  QString const glyph = GlyphOf(plate.Icon);
  QFontMetricsF const metrics(textFont);
  QString const text = metrics.elidedText(plate.Text, Qt::ElideRight, 240);
  double const iconWidth = QFontMetricsF(iconFont).horizontalAdvance(glyph);
  double const gap = glyph.isEmpty() || text.isEmpty() ? 0 : 6;
  double const inner = iconWidth + gap + metrics.horizontalAdvance(text);
  double const width = inner <= 26 ? height : inner + 2 * padding, radius = plate.IsRound ? height / 2 : 8;

  painter.save();
  painter.translate(centre);
  painter.scale(plate.Scale * weight, plate.Scale * weight);
  painter.setPen(QPen(QColor(255, 255, 255, plate.Background.alpha()), 2));
  painter.setBrush(plate.Background);
  painter.drawRoundedRect(QRectF(-width / 2, -height / 2, width, height), radius, radius);
  painter.setPen(plate.TextColor);
  QRectF const line(-inner / 2, -height / 2, inner, height);
  painter.setFont(iconFont);
  painter.drawText(line, Qt::AlignLeft | Qt::AlignVCenter | Qt::TextDontClip, glyph);
  painter.setFont(textFont);
  painter.drawText(line, Qt::AlignRight | Qt::AlignVCenter | Qt::TextDontClip | Qt::TextSingleLine, text);
  painter.restore();
}

}  // namespace

void Paint(QPainter& painter, FlatItems const& items, double weight) {
  painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing);
  for (FlatItems::Stroke const& stroke : items.Strokes) {
    // A light edge keeps a solid line visible in front of a dark machine.
    if (!stroke.IsDashed && stroke.Width > 1) {
      painter.setPen(QPen(QColor(255, 255, 255, 170), (stroke.Width + 2) * weight, Qt::SolidLine, Qt::FlatCap));
      painter.drawLine(stroke.Line);
    }
    painter.setPen(
        QPen(stroke.Color, stroke.Width * weight, stroke.IsDashed ? Qt::DashLine : Qt::SolidLine, Qt::FlatCap));
    painter.drawLine(stroke.Line);
  }
  for (QLineF const& arrow : items.Arrows) PaintArrow(painter, arrow, weight);
  painter.setPen(Qt::NoPen);
  painter.setBrush(ColorConstants::Ink);
  for (QPointF const& dot : items.Dots) painter.drawEllipse(dot, 3 * weight, 3 * weight);
  for (auto const& [centre, plate] : items.Plates) PaintPlate(painter, centre, plate, weight);
}

QRectF Extent(FlatItems const& items) {
  QRectF extent;
  auto const add = [&](QLineF const& line, double dx, double dy) {
    extent |= QRectF(line.p1(), line.p2()).normalized().adjusted(-dx, -dy, dx, dy);
  };
  for (FlatItems::Stroke const& stroke : items.Strokes) add(stroke.Line, stroke.Width + 2, stroke.Width + 2);
  for (QLineF const& arrow : items.Arrows) add(arrow, 6, 6);
  for (QPointF const& dot : items.Dots) add({dot, dot}, 4, 4);
  for (auto const& [centre, plate] : items.Plates)
    add({centre, centre}, (30 + 10 * plate.Text.size()) * plate.Scale, 20 * plate.Scale);
  return extent;
}

void PaintLabel(QPainter& painter, QRectF const& rect, Dimensions::Input const& input) {
  painter.setPen(QPen(ColorConstants::Background, 0.6));
  painter.setBrush(Qt::white);
  painter.drawRoundedRect(rect, 3, 3);
  auto const write = [&](QString const& text, QFont font, QColor color, Qt::Alignment where) {
    QRectF const inner = rect.adjusted(2, 2, -2, -2);
    while (font.pixelSize() > 6 && QFontMetricsF(font).horizontalAdvance(text) > inner.width())
      font.setPixelSize(font.pixelSize() - 1);
    painter.setFont(font);
    painter.setPen(color);
    painter.drawText(inner, Qt::AlignHCenter | where, text);
  };
  write(input.Label, FontOf("Roboto", 9), ColorConstants::BackgroundAccent, Qt::AlignTop);
  write(input.Value, FontOf("Roboto", 11, QFont::Medium), ColorConstants::Ink, Qt::AlignBottom);
}

}  // namespace Kavrel::Orvo::FlatPainter
