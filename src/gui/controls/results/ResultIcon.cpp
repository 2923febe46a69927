#include "gui/controls/results/ResultIcon.h"

#include <QPainter>

namespace Kavrel::Orvo {

// One shaft end with its flange at the origin, pointing to the right. The whole picture is 48 units wide.
static void PaintShaftEnd(QPainter& painter, double shift, double degrees, double flange, double shaft) {
  painter.save();
  painter.translate(0, shift);
  painter.rotate(degrees);
  painter.drawRoundedRect(QRectF(0, -flange / 2, 6, flange), 1.5, 1.5);
  painter.drawRoundedRect(QRectF(3, -shaft / 2, 16, shaft), 1, 1);
  painter.restore();
}

// The movable sheave on its edge with its shaft to the right: beside a plumb line, or below the stationary sheave.
static void PaintSheaves(QPainter& painter, QString const& key, double up) {
  auto const sheave = [&painter](double radius) {
    painter.drawRoundedRect(QRectF(-4, -radius, 8, 2 * radius), 1.5, 1.5);
    painter.drawRoundedRect(QRectF(2, -2.5, 17, 5), 1, 1);
  };
  bool const isFromSide = key.startsWith(u"SheaveV");
  if (isFromSide) {
    painter.drawRect(QRectF(-18, -22, 2, 44));
    painter.translate(-2, 0);
  } else {
    painter.translate(-5, -13);
    sheave(11);
    painter.translate(key.contains(u"Offset") ? -9 * up : 0, 26);
  }
  if (key.contains(u"Angle")) painter.rotate(-22 * up);
  sheave(isFromSide ? 18 : 10);
}

static void PaintResultIcon(QPainter& painter, QSizeF const& size, QString const& key, QColor const& color, int scaleX,
                            int scaleY) {
  if (key.isEmpty()) return;
  double const up = key.contains(u"Up") ? 1 : key.contains(u"Down") ? -1 : 0;
  bool const isGap = key.contains(u"Gap");
  double const unit = std::min(size.width(), size.height()) / 48;

  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  painter.setBrush(color);
  painter.translate(size.width() / 2, size.height() / 2);
  painter.scale((scaleX < 0) != key.endsWith(u"Mirrored") ? -unit : unit, scaleY < 0 ? -unit : unit);
  if (key.startsWith(u"Sheave")) return PaintSheaves(painter, key, up);
  // For a vertical shaft M is on top, and "up" is to the right.
  if (key.contains(u"Vertical")) painter.setTransform(QTransform(0, -1, -1, 0, 0, 0), true);

  double const shift = key.contains(u"Offset") ? 5 * up : 0;
  double const tilt = isGap ? 11 * up : key.contains(u"Angle") ? 20 * up : 0;
  double const flange = isGap ? 36 : 26;
  double const halfGap = tilt == 0 ? 2 : isGap ? 4.5 : 3.5;

  painter.translate(halfGap, 0);
  PaintShaftEnd(painter, -shift, -tilt, flange, 8);
  painter.translate(-2 * halfGap, 0);
  painter.scale(-1, 1);
  // A spacer shaft is drawn thinner than the shaft of a machine.
  PaintShaftEnd(painter, shift, isGap ? -tilt : 0, flange, key.contains(u"Spacer") ? 4 : 8);
}

ResultIcon::ResultIcon(QQuickItem* parent) : QQuickPaintedItem(parent) {
  setImplicitSize(48, 48);
  connect(this, &ResultIcon::changed, this, [this] { update(); });
}

void ResultIcon::paint(QPainter* painter) { PaintResultIcon(*painter, size(), m_Icon, m_Color, m_ScaleX, m_ScaleY); }

QImage ResultIconImage(QString const& key, int size, QColor const& color, int scaleX, int scaleY) {
  QImage image(size, size, QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::transparent);
  QPainter painter(&image);
  PaintResultIcon(painter, image.size(), key, color, scaleX, scaleY);
  painter.end();
  return image;
}

}  // namespace Kavrel::Orvo
