#pragma once

#include <QCoreApplication>

#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// What the power key offers. The application can't switch the display unit off.
class PowerMenuVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Dialogs/PowerMenu.qml")
  COMMAND(ExitCommand, [] { QCoreApplication::quit(); })
  COMMAND(ScreenShotCommand, [this] {
    RequestScreenShot();
    RequestClose();
  })

 public:
  // The picture is to be taken once the menu has closed.
  Event<> RequestScreenShot;
};

}  // namespace Kavrel::Orvo
