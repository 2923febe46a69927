/*
 * Looks up both texts in the lexicon and shows them in an alert popup.
 */
#include "gui/files/FileServices.h"

#include "gui/dialogs/popups/DialogBuilder.h"

namespace Kavrel::Orvo {

void FileServices::ShowAlert(char const* titleKey, char const* messageKey) const {
  AlertDialogBuilder(Popups).Title(Lexicon[titleKey]).Message(Lexicon[messageKey]).Show();
}

}  // namespace Kavrel::Orvo
