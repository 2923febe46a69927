#pragma once

#include <QQuickItem>

#include "gui/framework/focus/FocusManager.h"

namespace Kavrel::Orvo {

// Base of the invisible elements with which a view reacts to its state: conditions, and the actions that they perform.
// A holder becomes the parent item of its members, so that they find the view around them.
class LogicComponentBase : public QQuickItem, public IFocusResponder {
  Q_OBJECT
  QML_ELEMENT

 public:
  using QQuickItem::QQuickItem;

  // The element registered at that GM.path, or null. "./name" starts at the nearest registered element above.
  Q_INVOKABLE QQuickItem* findElement(QString const& path) const;
  // Sends an event such as "ShaftFSMEvent.Measure" to the running program. A failure is logged.
  Q_INVOKABLE void sendEvent(QString const& eventValue, QVariant const& parameter) const;
  // Writes a property of the target; a text is converted for a boolean or a number. Throws in QML when it cannot.
  Q_INVOKABLE void write(QObject* target, QString const& name, QVariant value) const;
  Q_INVOKABLE void logError(QString const& text) const;

  void OnGotFocus(FocusChangedEventArgs const&) override { Q_EMIT focusNotified(true); }
  void OnLostFocus(FocusChangedEventArgs const&) override { Q_EMIT focusNotified(false); }
  Q_SIGNAL void focusNotified(bool hasFocus);
};

}  // namespace Kavrel::Orvo
