#include "gui/dialogs/popups/Dialog.h"

#include <QScopeGuard>

namespace Kavrel::Orvo {

ButtonInfo& Dialog::AddButton(QString const& name, QString const& label, QString const& icon, Action action) {
  ButtonInfo& button = Buttons.Add(std::make_unique<ButtonInfo>());
  button.Name = name;
  button.Text = label;
  button.Icon = icon;
  auto const answer = [this, action = std::move(action)](QVariant const&) {
    if (std::exchange(m_IsAnswered, true)) return;
    // A failing action must not leave a dialog that can't be answered any more.
    auto const dismiss = qScopeGuard([this] { Dismiss(); });
    if (action) action(*this);
  };
  button.Action = new DelegateCommand(answer, {}, &button);
  return button;
}

}  // namespace Kavrel::Orvo
