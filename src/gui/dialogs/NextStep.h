#pragma once

#include "gui/dialogs/ButtonInfo.h"

namespace Kavrel::Orvo {

// What the user does next on a page: its main button, and the message beside it.
struct NextStep {
  QString Message;
  QString Name, Icon, Text;
  Command* Action = nullptr;

  bool operator==(NextStep const&) const = default;
  // For the page's NextAction.
  void ShowOn(ButtonInfo& button) const {
    auto const shown = std::tie(button.Name, button.Icon, button.Text, button.Action);
    if (shown == std::tie(Name, Icon, Text, Action)) return;
    std::tie(button.Name, button.Icon, button.Text, button.Action) = std::tie(Name, Icon, Text, Action);
    Q_EMIT button.Changed();
  }
};

}  // namespace Kavrel::Orvo
