#pragma once

#include <QPointer>
#include <functional>
#include <memory>

#include "gui/dialogs/popups/DialogBuilder.h"

namespace Kavrel::Orvo {

// The one question that a page has open. It is answered once, however its dialog closes. A question that is withdrawn,
// replaced by the next one or destroyed closes without an answer.
class Question {
 public:
  using Answer = std::function<void()>;

  explicit Question(PopupStack& popups) : m_Popups(popups) {}
  Question(Question const&) = delete;
  ~Question() { Withdraw(); }

  // Yes or no; closing the dialog counts as no.
  void Confirm(char const* titleKey, char const* messageKey, Yes effect, Answer const& yes, Answer const& no = {});
  void ConfirmText(QString const& title, QString const& message, Yes effect, Answer const& yes, Answer const& no = {});
  // Any other dialog: `show` builds and shows it, and wraps each of its actions in Answering.
  void Ask(std::function<QPointer<Dialog>()> const& show);
  // Returns the action, which runs only as the first answer to the open question.
  auto Answering(Answer action) const {
    return [isOpen = m_IsOpen, action = std::move(action)](auto&...) {
      if (std::exchange(*isOpen, false) && action) action();
    };
  }

  bool IsOpen() const { return *m_IsOpen; }
  void Withdraw();

 private:
  PopupStack& m_Popups;
  QPointer<Dialog> m_Dialog;
  // One flag for each question: a dialog reports that it has closed only after fading out, when the next may be open.
  std::shared_ptr<bool> m_IsOpen = std::make_shared<bool>(false);
};

}  // namespace Kavrel::Orvo
