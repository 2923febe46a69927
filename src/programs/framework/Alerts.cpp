#include "programs/framework/Alerts.h"

#include "foundation/Log.h"

namespace Kavrel::Orvo {

void ShowAlert(ApplicationServices const& services, char const* titleKey, char const* messageKey) {
  AlertDialogBuilder(services.Dialogs.Popups)
      .Title(services.Lexicon[titleKey])
      .Message(services.Lexicon[messageKey])
      .Show();
}

bool TryToStore(ApplicationServices const& services, std::function<void()> const& store) try {
  store();
  return true;
} catch (std::exception const& exception) {
  Log::Exception("Program", exception);
  ShowAlert(services, "Program_NotStored_Header", "Program_NotStored_Body");
  return false;
}

}  // namespace Kavrel::Orvo
