#pragma once

#include "gui/dialogs/popups/DialogBuilder.h"
#include "programs/framework/ApplicationServices.h"

namespace Kavrel::Orvo {

// Tells the user something; both are keys of texts.
void ShowAlert(ApplicationServices const& services, char const* titleKey, char const* messageKey);

// For whatever stores the measurement at once: a failure is logged, and the user is told.
bool TryToStore(ApplicationServices const& services, std::function<void()> const& store);

}  // namespace Kavrel::Orvo
