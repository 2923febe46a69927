#pragma once

#include "gui/dialogs/ButtonInfo.h"
#include "gui/framework/ObjectListModel.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// The body of every alert and question: a title, a message and buttons. Made by the builders.
class Dialog : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Dialogs/DialogView.qml")
  NOTIFIED(QString, Title)
  NOTIFIED(QString, Message)
  // The user does not want to see this again. The check box is shown on demand.
  NOTIFIED(bool, Suppress)
  NOTIFIED(QString, SuppressMessage)
  NOTIFIED(bool, ShouldRenderSuppressCheckbox)
  NOTIFIED(bool, ShowCloseButton, true)
  // As a part of the screen's width; 0: as wide as it needs.
  NOTIFIED(double, WidthOfScreen)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Buttons READ GetButtons CONSTANT)

 public:
  using Action = std::function<void(Dialog&)>;

  // Closes the dialog.
  void Dismiss() { RequestClose(); }

  // Pressing a button runs its action and closes the dialog. Only the first press counts.
  ButtonInfo& AddButton(QString const& name, QString const& label, QString const& icon, Action action);
  ObjectListModel<ButtonInfo> Buttons;

 private:
  ObjectListModelBase* GetButtons() { return &Buttons; }

  bool m_IsAnswered = false;
};

}  // namespace Kavrel::Orvo
