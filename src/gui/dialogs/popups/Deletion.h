#pragma once

#include "gui/dialogs/popups/Dialog.h"
#include "gui/dialogs/popups/PopupStack.h"

namespace Kavrel::Orvo {

// For the question that was shown last: its main button deletes something of the user. It gets a bin, so only a tap
// presses it, never a key (ButtonList.qml).
inline void MarkAsDeletion(PopupStack const& popups) {
  auto* const question = popups.List().empty() ? nullptr : qobject_cast<Dialog*>(popups.List().back()->Content());
  if (question) question->Buttons.At(0)->setProperty("icon", "Icon.Delete");
}

}  // namespace Kavrel::Orvo
