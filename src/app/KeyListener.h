#pragma once

#include <QEvent>
#include <QObject>
#include <set>

#include "platform/Host.h"

namespace Kavrel::Orvo {

// Listens for the keys that work on every page, from a keyboard or from the display unit. The display unit reports its
// keys by name or number; they are forwarded to the window like a keyboard's, so that they press buttons too.
class KeyListener : public QObject {
 public:
  explicit KeyListener(Host& host);

  // A Qt::Key. A key that is held down is reported once.
  Event<int> KeyDown, KeyUp;

  bool eventFilter(QObject* receiver, QEvent* event) override;

 private:
  void PassToWindow(QEvent::Type type, QString const& name);

  std::set<int> m_HeldKeys;  // of the display unit, which repeats a held key
  Subscription m_HostKeyDown, m_HostKeyUp;
};

}  // namespace Kavrel::Orvo
