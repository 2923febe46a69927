#pragma once

#include <QImage>
#include <QPointer>
#include <QQuickItem>

#include "gui/controls/pdf/PdfViewerVM.h"

namespace Kavrel::Orvo {

// Shows a rendered page, as large as fits, centred at the top.
class PdfPageImage : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(Kavrel::Orvo::PdfPage* page READ Page WRITE SetPage NOTIFY PageChanged)

 public:
  explicit PdfPageImage(QQuickItem* parent = nullptr);

  PdfPage* Page() const { return m_Page; }
  void SetPage(PdfPage* page);
  Q_SIGNAL void PageChanged();

 protected:
  QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override;

 private:
  void TakeImage();

  QPointer<PdfPage> m_Page;
  QImage m_Image;
  bool m_IsNewImage = false;
};

}  // namespace Kavrel::Orvo
