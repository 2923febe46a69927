#pragma once

#include <QObject>

namespace Kavrel::Orvo {

// Asks the desktop not to blank or lock the screen while `owner` exists. Does nothing where no desktop listens. An
// empty address means the session bus.
void KeepScreenOn(QObject& owner, QString const& busAddress = {});

}  // namespace Kavrel::Orvo
