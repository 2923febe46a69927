#pragma once

#include "gui/dialogs/input/InputSidebar.h"
#include "gui/dialogs/messages/MessageAreaVM.h"
#include "gui/dialogs/popups/PopupStack.h"
#include "gui/framework/look/EngineSingleton.h"

namespace Kavrel::Orvo {

// What lies over and beside the pages, put into its places in the frame. The composition root owns it.
class Dialogs {
 public:
  Dialogs(Frame& frame, Lexicon const& lexicon, FrameLoop& frames) : Popups(lexicon, frames), Input(frame, Popups) {
    frame.Root.SetMessageArea(&MessageArea);
    frame.Root.SetPopups(&Popups);
  }

  // After the frame has done so.
  void ProvideTo(QQmlEngine& engine) { Provide(engine, Input); }

  PopupStack Popups;
  InputSidebar Input;
  MessageAreaVM MessageArea;
};

}  // namespace Kavrel::Orvo
