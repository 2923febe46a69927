#pragma once

#include <QObject>

namespace Kavrel::Orvo {

// Reports logged errors to the screen. Errors are logged on any thread; a connected object gets the signal on its own
// thread.
class LogEvents : public QObject {
  Q_OBJECT

 public:
  Q_SIGNAL void ExceptionLogged(QString const& text);
  Q_SIGNAL void ExceptionsCleared();
};

}  // namespace Kavrel::Orvo
