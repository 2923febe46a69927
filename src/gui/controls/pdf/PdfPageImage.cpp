#include "gui/controls/pdf/PdfPageImage.h"

#include <QQuickWindow>
#include <QSGImageNode>

namespace Kavrel::Orvo {

PdfPageImage::PdfPageImage(QQuickItem* parent) : QQuickItem(parent) {
  setFlag(ItemHasContents);
  connect(this, &QQuickItem::widthChanged, this, &QQuickItem::update);
  connect(this, &QQuickItem::heightChanged, this, &QQuickItem::update);
}

void PdfPageImage::SetPage(PdfPage* page) {
  if (m_Page) m_Page->disconnect(this);
  m_Page = page;
  if (page) connect(page, &PdfPage::ImageChanged, this, &PdfPageImage::TakeImage);
  TakeImage();
  Q_EMIT PageChanged();
}

void PdfPageImage::TakeImage() {
  m_Image = m_Page ? m_Page->Image() : QImage();
  m_IsNewImage = true;
  update();
}

QSGNode* PdfPageImage::updatePaintNode(QSGNode* old, UpdatePaintNodeData*) {
  if (std::exchange(m_IsNewImage, false)) delete std::exchange(old, nullptr);
  if (m_Image.isNull()) return nullptr;
  auto* node = static_cast<QSGImageNode*>(old);
  if (!node) {
    node = window()->createImageNode();
    node->setTexture(window()->createTextureFromImage(m_Image));
    node->setOwnsTexture(true);
    node->setFiltering(QSGTexture::Linear);
    node->setSourceRect(m_Image.rect());
  }
  QSizeF const fitted = QSizeF(m_Image.size()).scaled(size(), Qt::KeepAspectRatio);
  node->setRect({QPointF((width() - fitted.width()) / 2, 0), fitted});
  return node;
}

}  // namespace Kavrel::Orvo
