#pragma once

#include <QPainter>
#include <QPointer>
#include <QQuickPaintedItem>

#include "gui/files/pictures/PictureVM.h"

namespace Kavrel::Orvo {

// Draws a picture in its middle, as large as fits.
class FittedPicture : public QQuickPaintedItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(Kavrel::Orvo::PictureVM* vm READ Picture WRITE SetPicture NOTIFY PictureChanged)

 public:
  using QQuickPaintedItem::QQuickPaintedItem;

  PictureVM* Picture() const { return m_Picture; }
  void SetPicture(PictureVM* picture) {
    if (m_Picture) m_Picture->disconnect(this);
    m_Picture = picture;
    if (picture) connect(picture, &PictureVM::ImageChanged, this, [this] { update(); });
    update();
    Q_EMIT PictureChanged();
  }
  Q_SIGNAL void PictureChanged();

  void paint(QPainter* painter) override {
    if (!m_Picture || m_Picture->Image().isNull()) return;
    QRectF target({}, QSizeF(m_Picture->Image().size()).scaled(size(), Qt::KeepAspectRatio));
    target.moveCenter(boundingRect().center());
    painter->setRenderHint(QPainter::SmoothPixmapTransform);
    painter->drawImage(target, m_Picture->Image());
  }

 private:
  QPointer<PictureVM> m_Picture;
};

}  // namespace Kavrel::Orvo
