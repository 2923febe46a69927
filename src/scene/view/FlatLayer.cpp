#include "scene/view/FlatLayer.h"

#include <QPainter>
#include <cmath>

#include "scene/view/FlatPainter.h"

namespace Kavrel::Orvo {

void FlatLayer::Show(FlatItems const& items) {
  m_Items = items;
  QRectF const used = FlatPainter::Extent(items);
  // In steps, so that the texture seldom changes its size while the camera moves.
  auto const down = [](double value) { return std::floor(value / 32) * 32; };
  QRectF const stepped(QPointF(down(used.left()), down(used.top())),
                       -QPointF(down(-used.right()), down(-used.bottom())));
  QRectF const area = stepped & parentItem()->boundingRect();
  setVisible(!area.isEmpty());
  setPosition(area.topLeft());
  setSize(area.size());
  update();
}

void FlatLayer::paint(QPainter* painter) {
  painter->translate(-position());
  FlatPainter::Paint(*painter, m_Items);
}

}  // namespace Kavrel::Orvo
