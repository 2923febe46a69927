#pragma once

#include <QEvent>
#include <QObject>
#include <set>

#include "platform/Host.h"

namespace Kavrel::Orvo {

// Hears the keys that work on every page, whether a keyboard sends them or the display unit. The unit's keys, which its
// system tells by name, reach the window as a keyboard's do, so that they press buttons too.
class KeyListener : public QObject {
 public:
  explicit KeyListener(Host& host);

  // A Qt::Key. A key that is held down is told once.
  Event<int> KeyDown;

  bool eventFilter(QObject* receiver, QEvent* event) override;

 private:
  void PassToWindow(QEvent::Type type, QString const& name);

  std::set<int> m_HeldKeys;  // of the unit, which tells of a held key again and again
  Subscription m_HostKeyDown, m_HostKeyUp;
};

}  // namespace Kavrel::Orvo
