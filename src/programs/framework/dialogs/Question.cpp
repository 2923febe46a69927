#include "programs/framework/dialogs/Question.h"

namespace Kavrel::Orvo {

void Question::Confirm(char const* titleKey, char const* messageKey, Yes effect, Answer const& yes, Answer const& no) {
  ConfirmText(m_Popups.Texts[titleKey], m_Popups.Texts[messageKey], effect, yes, no);
}

void Question::ConfirmText(QString const& title, QString const& message, Yes effect, Answer const& yes,
                           Answer const& no) {
  Ask([&] {
    return ConfirmDialogBuilder(m_Popups, effect)
        .Title(title)
        .Message(message)
        .OnOk(Answering(yes))
        .OnCancel(Answering(no))
        .Show();
  });
}

void Question::Ask(std::function<QPointer<Dialog>()> const& show) {
  Withdraw();
  m_IsOpen = std::make_shared<bool>(true);
  m_Dialog = show();
}

void Question::Withdraw() {
  *m_IsOpen = false;
  if (auto const dialog = std::exchange(m_Dialog, nullptr)) dialog->Dismiss();
}

}  // namespace Kavrel::Orvo
