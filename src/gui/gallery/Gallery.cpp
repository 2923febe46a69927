#include "gui/gallery/Gallery.h"

#include <QDir>
#include <QQmlComponent>
#include <QQuickItem>
#include <QQuickWindow>
#include <memory>
#include <stdexcept>

namespace Kavrel::Orvo {

Gallery::Gallery() { m_Frame.ProvideTo(m_Engine); }

QStringList Gallery::Pages() { return QDir(":/qt/qml/Orvo/Gallery").entryList({"*.qml"}, QDir::Files, QDir::Name); }

QImage Gallery::Picture(QString const& page) {
  QQmlComponent component(&m_Engine, QUrl("qrc:/qt/qml/Orvo/Gallery/" + page));
  std::unique_ptr<QObject> const object(component.create());
  auto* const item = qobject_cast<QQuickItem*>(object.get());
  if (!item) throw std::runtime_error(component.errorString().toStdString());
  QQuickWindow window;
  window.resize(1280, 800);
  item->setParentItem(window.contentItem());
  item->setSize(QSizeF(1280, 800));
  window.show();
  return window.grabWindow();
}

}  // namespace Kavrel::Orvo
