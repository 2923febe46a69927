#include "programs/framework/dialogs/NotesVM.h"

namespace Kavrel::Orvo {

void TextNoteVM::SetText(QString const& text) {
  if (IsLocked() || text.size() > MAX_CHARS || text == Text()) return;
  Store(text);
  NotifyPropertyChanged("Text");
  NotifyPropertyChanged("CharsLeft");
}

}  // namespace Kavrel::Orvo
