#pragma once

#include "gui/dialogs/popups/DialogBuilder.h"
#include "programs/framework/ApplicationServices.h"

namespace Kavrel::Orvo {

// Shows a message; both arguments are lexicon keys.
void ShowAlert(ApplicationServices const& services, char const* titleKey, char const* messageKey);

// Wraps code that stores the measurement at once: a failure is logged and shown to the user.
bool TryToStore(ApplicationServices const& services, std::function<void()> const& store);

}  // namespace Kavrel::Orvo
