#pragma once

#include <QObject>

namespace Kavrel::Orvo {

// What the log tells the screen. Errors are logged on any thread; a connected object hears of them on its own.
class LogEvents : public QObject {
  Q_OBJECT

 public:
  Q_SIGNAL void ExceptionLogged(QString const& text);
  Q_SIGNAL void ExceptionsCleared();
};

}  // namespace Kavrel::Orvo
