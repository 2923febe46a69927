#pragma once

#include <QPointer>

#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// A page with a message for the user. It must be a view model too, and raise changes of "Message" and "Opacity".
class IMessager {
 public:
  virtual ~IMessager() = default;
  virtual QString const& Message() const = 0;
  virtual double Opacity() const { return 0.8; }
  // A long message may take more than one line.
  virtual bool IsMultiline() const { return false; }
};

// The strip over the page that shows the message of the current page, while it has one.
class MessageAreaVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Dialogs/MessageArea.qml")
  // Keeps the last message while the strip is hidden.
  NOTIFIED_READONLY(QString, Message)
  NOTIFIED_READONLY(double, Opacity, 0.8)
  NOTIFIED_READONLY(bool, IsMultiline)
  NOTIFIED_READONLY(bool, ShowMessageArea)

 public:
  using ViewModelBase::ViewModelBase;

  IMessager* ActiveMessager() const { return m_Page ? m_ActiveMessager : nullptr; }
  // Null hides the message.
  void SetActiveMessager(IMessager* messager);
  // Hides the message until the page changes it.
  void Hide() { SetShowMessageArea(false); }

 private:
  void Update();

  IMessager* m_ActiveMessager = nullptr;
  QPointer<NotifyPropertyChangedBase> m_Page;  // the same object
  Subscription m_Changes;
};

}  // namespace Kavrel::Orvo
