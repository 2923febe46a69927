#pragma once

#include <QPointer>
#include <QQuickItem>

namespace Kavrel::Orvo {

// Base of attached objects that act while their element is live, that is, while it is in a window. An element may enter
// and leave the window many times. In a new part of the tree, children are notified before their parents.
class AttachedToElement : public QObject {
  Q_OBJECT

 public:
  explicit AttachedToElement(QObject* element);

  QQuickItem* Element() const { return m_Element; }
  bool IsLoaded() const { return m_IsLoaded; }

 protected:
  virtual void OnLoaded() {}
  virtual void OnUnloaded() {}

 private:
  void Follow(QQuickWindow const* window);

  QQuickItem* m_Element;  // the parent of this object
  bool m_IsLoaded = false;
};

}  // namespace Kavrel::Orvo
