#include "gui/controls/drawing/DrawableCanvas.h"

namespace Kavrel::Orvo {

DrawableCanvas::DrawableCanvas(QQuickItem* parent) : QQuickPaintedItem(parent) {
  setAcceptedMouseButtons(Qt::LeftButton);
  setKeepMouseGrab(true);
}

void DrawableCanvas::SetDrawing(Drawing* drawing) {
  if (m_Drawing) m_Drawing->disconnect(this);
  m_Drawing = drawing;
  if (drawing) connect(drawing, &Drawing::CanvasChanged, this, [this] { update(); });
  Q_EMIT DrawingChanged();
  update();
}

void DrawableCanvas::paint(QPainter* painter) {
  if (m_Drawing) m_Drawing->Paint(*painter);
}

void DrawableCanvas::mousePressEvent(QMouseEvent* event) {
  if (!m_Drawing) return;
  forceActiveFocus();  // closes the keyboard of a text field
  m_Drawing->Size = size();
  m_Drawing->BeginStroke(event->position());
}

void DrawableCanvas::mouseMoveEvent(QMouseEvent* event) {
  if (m_Drawing) m_Drawing->MoveTo(event->position());
}

void DrawableCanvas::mouseUngrabEvent() {
  if (m_Drawing) m_Drawing->EndStroke();
}

}  // namespace Kavrel::Orvo
