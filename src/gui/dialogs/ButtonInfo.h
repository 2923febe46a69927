#pragma once

#include "gui/framework/DelegateCommand.h"

namespace Kavrel::Orvo {

// Describes a button that a popup, a keypad or a sidebar draws. Views may declare their own.
class ButtonInfo : public QObject {
  Q_OBJECT
  QML_ELEMENT
  // With a name the button is found by path, below the element that shows it.
  Q_PROPERTY(QString name MEMBER Name NOTIFY Changed)
  Q_PROPERTY(QString text MEMBER Text NOTIFY Changed)
  Q_PROPERTY(QString icon MEMBER Icon NOTIFY Changed)
  Q_PROPERTY(Kavrel::Orvo::Command* command MEMBER Action NOTIFY Changed)
  Q_PROPERTY(QVariant parameter MEMBER Parameter NOTIFY Changed)
  // The name of a key that presses it, such as "Return".
  Q_PROPERTY(QString bindToKey MEMBER BindToKey NOTIFY Changed)
  // It deletes something of the user: only a tap presses it, never a key.
  Q_PROPERTY(bool deletes MEMBER Deletes NOTIFY Changed)

 public:
  using QObject::QObject;

  QString Name;
  QString Text;
  QString Icon;
  Command* Action = nullptr;
  QVariant Parameter;
  QString BindToKey;
  bool Deletes = false;

  Q_SIGNAL void Changed();
  // For views that need no command.
  Q_SIGNAL void clicked();
};

}  // namespace Kavrel::Orvo
