#pragma once

#include <QQmlEngine>

#include "gui/framework/look/Icons.h"
#include "gui/framework/look/Sizes.h"

namespace Kavrel::Orvo {

// What all views share. The composition root owns it, gives it to the engine before the first view loads, and keeps it
// until the engine is gone.
class Frame {
 public:
  void ProvideTo(QQmlEngine& engine);

  Sizes ScreenSizes{nullptr};
  Icons IconGlyphs{Icons::Table()};
};

}  // namespace Kavrel::Orvo
