#pragma once

#include <QObject>
#include <QPolygonF>
#include <QSizeF>
#include <vector>

#include "gui/framework/ForViews.h"

class QPainter;

namespace Kavrel::Orvo {

// What a user has drawn with a finger, in black. The canvas on screen and the exported picture are painted from the
// same strokes.
class Drawing : public QObject {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(bool IsEmpty READ IsEmpty NOTIFY CanvasChanged)

 public:
  static constexpr double StrokeWidth = 4;

  // Of the canvas, and so of the exported picture.
  QSizeF Size;

  void BeginStroke(QPointF point);
  // Does nothing outside a stroke.
  void MoveTo(QPointF point);
  void EndStroke() { m_IsDrawing = false; }
  void Clear();
  bool IsEmpty() const { return m_Strokes.empty(); }

  void Paint(QPainter& painter) const;
  // A PNG with a transparent background.
  QByteArray GetData() const;

  Q_SIGNAL void CanvasChanged();

 private:
  std::vector<QPolygonF> m_Strokes;
  bool m_IsDrawing = false;
};

}  // namespace Kavrel::Orvo
