#include "programs/framework/Alerts.h"

#include "foundation/Log.h"
#include "foundation/texts/Lexicon.h"
#include "gui/dialogs/Dialogs.h"

namespace Kavrel::Orvo {

void ShowAlert(ApplicationServices const& services, char const* titleKey, char const* messageKey) {
  QString const title = services.Lexicon[titleKey], message = services.Lexicon[messageKey];
  // A full disk is noticed in several places; show the message only once, with all that it says.
  for (PopupWindow const* const window : services.Dialogs.Popups.List()) {
    auto* const dialog = dynamic_cast<Dialog*>(window->Content());
    if (!dialog || dialog->Title() != title) continue;
    if (dialog->Message().startsWith(message)) return;
    if (message.startsWith(dialog->Message())) return dialog->SetMessage(message);
  }
  AlertDialogBuilder(services.Dialogs.Popups).Title(title).Message(message).Show();
}

void AskToConfirm(ApplicationServices const& services, char const* titleKey, char const* messageKey, Yes effect,
                  std::function<void()> onYes) {
  ConfirmDialogBuilder(services.Dialogs.Popups, effect)
      .Title(services.Lexicon[titleKey])
      .Message(services.Lexicon[messageKey])
      .OnOk([onYes = std::move(onYes)](Dialog&) { onYes(); })
      .Show();
}

bool TryToStore(ApplicationServices const& services, std::function<void()> const& store, char const* failedKey) try {
  store();
  return true;
} catch (std::exception const& exception) {
  Log::Exception("Program", exception);
  ShowAlert(services, "Program_NotStored_Header", failedKey);
  return false;
}

}  // namespace Kavrel::Orvo
