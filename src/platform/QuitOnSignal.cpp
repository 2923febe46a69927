#include "platform/QuitOnSignal.h"

#include <fcntl.h>
#include <unistd.h>

#include <QCoreApplication>
#include <QSocketNotifier>
#include <csignal>
#include <system_error>

namespace Kavrel::Orvo {
namespace {

// A signal handler may do little more than write to a pipe; the event loop reads it.
int signalPipe[2];

void OnSignal(int) {
  int const error = errno;
  [[maybe_unused]] auto const written = ::write(signalPipe[1], "", 1);
  errno = error;
}

}  // namespace

void QuitOnSignal(QCoreApplication& application) {
  if (::pipe2(signalPipe, O_CLOEXEC | O_NONBLOCK) != 0) throw std::system_error(errno, std::generic_category());
  auto* const notifier = new QSocketNotifier(signalPipe[0], QSocketNotifier::Read, &application);
  QObject::connect(notifier, &QSocketNotifier::activated, &application, [notifier] {
    notifier->setEnabled(false);
    QCoreApplication::quit();
  });
  for (int const ending : {SIGTERM, SIGINT, SIGHUP}) {
    if (std::signal(ending, OnSignal) == SIG_IGN) std::signal(ending, SIG_IGN);  // keep it ignored under nohup
  }
  std::signal(SIGPIPE, SIG_IGN);
}

}  // namespace Kavrel::Orvo
