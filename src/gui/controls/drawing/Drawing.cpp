#include "gui/controls/drawing/Drawing.h"

#include <QBuffer>
#include <QPainter>

namespace Kavrel::Orvo {

void Drawing::BeginStroke(QPointF point) {
  m_Strokes.emplace_back() << point;
  m_IsDrawing = true;
  Q_EMIT CanvasChanged();
}

void Drawing::MoveTo(QPointF point) {
  if (!m_IsDrawing || point == m_Strokes.back().last()) return;
  m_Strokes.back() << point;
  Q_EMIT CanvasChanged();
}

void Drawing::Clear() {
  m_Strokes.clear();
  m_IsDrawing = false;
  Q_EMIT CanvasChanged();
}

void Drawing::Paint(QPainter& painter) const {
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(Qt::black, StrokeWidth, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  for (QPolygonF const& stroke : m_Strokes) {
    if (stroke.size() == 1)
      painter.drawPoint(stroke.first());
    else
      painter.drawPolyline(stroke);
  }
}

QByteArray Drawing::GetData() const {
  QImage image(static_cast<int>(Size.width()), static_cast<int>(Size.height()), QImage::Format_ARGB32_Premultiplied);
  if (image.isNull()) return {};
  image.fill(Qt::transparent);
  QPainter painter(&image);
  Paint(painter);
  painter.end();
  QBuffer png;
  image.save(&png, "PNG");
  return png.data();
}

}  // namespace Kavrel::Orvo
