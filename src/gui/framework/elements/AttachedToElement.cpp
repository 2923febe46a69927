#include "gui/framework/elements/AttachedToElement.h"

#include <QQmlInfo>
#include <QQuickWindow>

namespace Kavrel::Orvo {

AttachedToElement::AttachedToElement(QObject* element)
    : QObject(element), m_Element(qobject_cast<QQuickItem*>(element)) {
  if (!m_Element) {
    qmlWarning(element) << "can be attached to visible elements only";
    return;
  }
  m_IsLoaded = m_Element->window() != nullptr;
  connect(m_Element, &QQuickItem::windowChanged, this, &AttachedToElement::Follow);
}

void AttachedToElement::Follow(QQuickWindow const* window) {
  bool const isLoaded = window != nullptr;
  if (isLoaded == m_IsLoaded) return;
  m_IsLoaded = isLoaded;
  if (isLoaded)
    OnLoaded();
  else
    OnUnloaded();
}

}  // namespace Kavrel::Orvo
