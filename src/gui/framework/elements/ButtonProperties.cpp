#include "gui/framework/elements/ButtonProperties.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QQuickWindow>

#include "foundation/Log.h"

namespace Kavrel::Orvo {

ButtonProperties::ButtonProperties(QObject* element) : AttachedToElement(element) {
  if (IsLoaded()) OnLoaded();
}

void ButtonProperties::SetBindToKey(QString const& name) {
  if (name == m_BindToKey) return;
  m_BindToKey = name;
  QKeySequence const keys(name);
  m_Key = keys.count() == 1 ? keys[0].key() : 0;
  if (m_Key == 0 && !name.isEmpty()) Log::Error("ButtonProperties", u"Could not parse keycode from string: {0}", name);
  Q_EMIT Changed();
}

void ButtonProperties::SetIsDefault(bool isDefault) {
  m_IsDefault = isDefault;
  Q_EMIT Changed();
}

void ButtonProperties::OnLoaded() {
  m_Window = Element()->window();
  m_Window->installEventFilter(this);
}

void ButtonProperties::OnUnloaded() {
  if (m_Window) m_Window->removeEventFilter(this);
}

// An item that covers the middle of the button gets the press instead: a key can't do more than a finger.
bool ButtonProperties::eventFilter(QObject* window, QEvent* event) {
  if (event->type() != QEvent::KeyPress && event->type() != QEvent::KeyRelease) return false;
  auto const* const key = static_cast<QKeyEvent*>(event);
  bool const isMine = (m_Key != 0 && key->key() == m_Key) || (m_IsDefault && key->key() == Qt::Key_F12);
  if (!isMine || !Element()->isVisible()) return false;
  if (key->isAutoRepeat()) return true;
  bool const isPress = event->type() == QEvent::KeyPress;
  QPointF const middle = Element()->mapToScene(QPointF(Element()->width() / 2, Element()->height() / 2));
  QMouseEvent touch(isPress ? QEvent::MouseButtonPress : QEvent::MouseButtonRelease, middle,
                    Element()->window()->mapToGlobal(middle), Qt::LeftButton, isPress ? Qt::LeftButton : Qt::NoButton,
                    Qt::NoModifier);
  QCoreApplication::sendEvent(window, &touch);
  return true;
}

}  // namespace Kavrel::Orvo
