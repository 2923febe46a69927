#pragma once

#include "gui/dialogs/popups/PopupStack.h"
#include "gui/framework/Frame.h"

namespace Kavrel::Orvo {

// What lies over and beside the pages, put into its places in the frame. The composition root owns it.
class Dialogs {
 public:
  Dialogs(Frame& frame, Lexicon const& lexicon, FrameLoop& frames) : Popups(lexicon, frames) {
    frame.Root.SetPopups(&Popups);
  }

  PopupStack Popups;
};

}  // namespace Kavrel::Orvo
