#pragma once

#include <QQuickPaintedItem>

#include "scene/view/ViewLayout.h"

namespace Kavrel::Orvo {

// Paints the lines and plates of its parent's view. It is no larger than they are, since it is blended into every
// frame.
class FlatLayer : public QQuickPaintedItem {
 public:
  using QQuickPaintedItem::QQuickPaintedItem;

  FlatItems const& Items() const { return m_Items; }
  void Show(FlatItems const& items);
  void paint(QPainter* painter) override;

 private:
  FlatItems m_Items;
};

}  // namespace Kavrel::Orvo
