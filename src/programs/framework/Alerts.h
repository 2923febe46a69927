#pragma once

#include "gui/dialogs/popups/DialogBuilder.h"
#include "programs/framework/ApplicationServices.h"

namespace Kavrel::Orvo {

// Shows a message; both arguments are lexicon keys.
void ShowAlert(ApplicationServices const& services, char const* titleKey, char const* messageKey);
// Asks yes or no, with the same keys. A question that must close with its page is a Question.
void AskToConfirm(ApplicationServices const& services, char const* titleKey, char const* messageKey, Yes effect,
                  std::function<void()> onYes);

// Wraps code that stores the measurement at once: a failure is logged and shown to the user.
bool TryToStore(ApplicationServices const& services, std::function<void()> const& store,
                char const* failedKey = "Program_NotStored_Body");

}  // namespace Kavrel::Orvo
