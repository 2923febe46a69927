#pragma once

#include <QString>
#include <functional>

namespace Kavrel::Orvo {

// Shows the camera until it sees a printed code, and passes the code's text to the callback; an empty text when the
// user cancels. The function itself is empty where the application can't scan.
using CodeScanner = std::function<void(std::function<void(QString const& code)> onClosed)>;

}  // namespace Kavrel::Orvo
