#pragma once

#include <QImage>
#include <QQuickItem>

namespace Kavrel::Orvo {

// Shows a rendered page, as large as fits, centred at the top.
class PdfPageImage : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QImage image READ Image WRITE SetImage NOTIFY ImageChanged)

 public:
  explicit PdfPageImage(QQuickItem* parent = nullptr);

  QImage Image() const { return m_Image; }
  void SetImage(QImage const& image);
  Q_SIGNAL void ImageChanged();

 protected:
  QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override;

 private:
  QImage m_Image;
  bool m_IsNewImage = false;
};

}  // namespace Kavrel::Orvo
