#pragma once

#include "gui/dialogs/popups/Dialog.h"
#include "gui/dialogs/popups/PopupStack.h"

namespace Kavrel::Orvo {

// Presses a button of the newest dialog, by its name: the first of these that the dialog has.
inline void AnswerDialog(PopupStack const& popups, std::initializer_list<char const*> buttons) {
  if (popups.List().empty()) throw std::runtime_error("No dialog is open");
  auto& dialog = dynamic_cast<Dialog&>(*popups.List().back()->Content());
  std::string names;
  for (QString const name : buttons) {
    for (auto const& button : dialog.Buttons) {
      if (button->Name == name) return button->Action->Execute();
    }
    names += ' ' + name.toStdString();
  }
  throw std::runtime_error("No button" + names + " in: " + dialog.Title().toStdString());
}

}  // namespace Kavrel::Orvo
