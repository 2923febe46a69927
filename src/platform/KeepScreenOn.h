#pragma once

#include <QObject>

namespace Kavrel::Orvo {

// Asks the desktop not to blank or lock the screen while `owner` exists. Does nothing without a desktop. An empty
// address means the session bus.
void KeepScreenOn(QObject& owner, QString const& busAddress = {});

}  // namespace Kavrel::Orvo
