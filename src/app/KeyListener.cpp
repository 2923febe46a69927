#include "app/KeyListener.h"

#include <QKeyEvent>
#include <QMetaEnum>

#include "app/RootWindow.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo {

// "F11", in any letter case, or the number that the display unit has for it, "292".
static int KeyNamed(QString const& name) {
  constexpr int PageUp = 280, PageDown = 281, F1 = 282, F15 = 296;
  int const number = name.toInt();
  if (number == PageUp) return Qt::Key_PageUp;
  if (number == PageDown) return Qt::Key_PageDown;
  if (number >= F1 && number <= F15) return Qt::Key_F1 + number - F1;
  auto const keys = QMetaEnum::fromType<Qt::Key>();
  for (int i = 0; i < keys.keyCount(); ++i) {
    if (name.compare(QLatin1String(keys.key(i)).mid(4), Qt::CaseInsensitive) == 0) return keys.value(i);  // "Key_F11"
  }
  return 0;
}

KeyListener::KeyListener(Host& host)
    : m_HostKeyDown(host.KeyDown.Subscribe(std::bind_front(&KeyListener::PassToWindow, this, QEvent::KeyPress))),
      m_HostKeyUp(host.KeyUp.Subscribe(std::bind_front(&KeyListener::PassToWindow, this, QEvent::KeyRelease))) {
  QCoreApplication::instance()->installEventFilter(this);
}

void KeyListener::PassToWindow(QEvent::Type type, QString const& name) {
  int const key = KeyNamed(name);
  if (key == 0) return Log::Error("KeyListener", u"Could not parse keycode from string: {0}", name);
  bool const isRepeated = type == QEvent::KeyPress && !m_HeldKeys.insert(key).second;
  if (type == QEvent::KeyRelease) m_HeldKeys.erase(key);
  QKeyEvent event(type, key, Qt::NoModifier, {}, isRepeated);
  if (auto* const window = RootWindow()) QCoreApplication::sendEvent(window, &event);
}

bool KeyListener::eventFilter(QObject* receiver, QEvent* event) {
  // The window forwards its keys to its elements: do not report them a second time.
  bool const isPress = event->type() == QEvent::KeyPress;
  if ((isPress || event->type() == QEvent::KeyRelease) && receiver->isWindowType()) {
    auto const& key = static_cast<QKeyEvent const&>(*event);
    if (!key.isAutoRepeat()) (isPress ? KeyDown : KeyUp)(key.key());
  }
  return false;
}

}  // namespace Kavrel::Orvo
