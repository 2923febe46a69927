#pragma once

#include "gui/dialogs/input/InputSidebar.h"
#include "gui/dialogs/messages/MessageAreaVM.h"
#include "gui/dialogs/popups/PopupStack.h"
#include "gui/framework/look/EngineSingleton.h"

namespace Kavrel::Orvo {

// The popups, keypads and message strip of the frame. The composition root owns it.
class Dialogs {
 public:
  Dialogs(Frame& frame, Lexicon const& lexicon, FrameLoop& frames) : Popups(lexicon, frames), Input(frame, Popups) {
    frame.Root.SetMessageArea(&MessageArea);
    frame.Root.SetPopups(&Popups);
  }

  // Call it after Frame::ProvideTo.
  void ProvideTo(QQmlEngine& engine) { Provide(engine, Input); }

  PopupStack Popups;
  InputSidebar Input;
  MessageAreaVM MessageArea;
};

}  // namespace Kavrel::Orvo
