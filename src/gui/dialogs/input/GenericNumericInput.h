#pragma once

#include "gui/dialogs/popups/PopupStack.h"

namespace Kavrel::Orvo {

// Asks for a whole number in a popup.
class GenericNumericInput : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Dialogs/GenericNumericInputView.qml")
  Q_PROPERTY(QString Title MEMBER m_Title CONSTANT)
  Q_PROPERTY(QString SubmitText MEMBER m_SubmitText CONSTANT)
  // The parameter is the number. Its fraction is cut off, NaN counts as 0, and a number beyond the range of int is
  // limited to it.
  COMMAND(SubmitCommand, [this](QVariant const& number) { Submit(number.toDouble()); })

 public:
  using Callback = std::function<void(int)>;

  GenericNumericInput(Callback callback, QString title, QString submitText)
      : m_Callback(std::move(callback)), m_Title(std::move(title)), m_SubmitText(std::move(submitText)) {}

  // Closing the popup without submitting calls nothing.
  static void Dialog(PopupStack& popups, Callback callback, QString const& title, QString const& submit) {
    popups.Show(std::make_unique<GenericNumericInput>(std::move(callback), title, submit));
  }

 private:
  void Submit(double number);

  Callback m_Callback;
  QString const m_Title;
  QString const m_SubmitText;
};

}  // namespace Kavrel::Orvo
