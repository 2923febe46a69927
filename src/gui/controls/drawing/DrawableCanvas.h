#pragma once

#include <QPointer>
#include <QQuickPaintedItem>

#include "gui/controls/drawing/Drawing.h"

namespace Kavrel::Orvo {

// Shows a drawing and adds the user's strokes to it.
class DrawableCanvas : public QQuickPaintedItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(Kavrel::Orvo::Drawing* drawing READ GetDrawing WRITE SetDrawing NOTIFY DrawingChanged)

 public:
  explicit DrawableCanvas(QQuickItem* parent = nullptr);

  Drawing* GetDrawing() const { return m_Drawing; }
  void SetDrawing(Drawing* drawing);
  Q_SIGNAL void DrawingChanged();

  void paint(QPainter* painter) override;

 protected:
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent*) override { mouseUngrabEvent(); }
  void mouseUngrabEvent() override;

 private:
  QPointer<Drawing> m_Drawing;
};

}  // namespace Kavrel::Orvo
