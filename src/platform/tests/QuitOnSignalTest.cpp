/*
 * Raises SIGPIPE and SIGHUP inside the running event loop; either would end the process by
 * default, yet exec() must return 0.
 */
#include "platform/QuitOnSignal.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QTimer>
#include <csignal>

namespace Kavrel::Orvo {
namespace {

TEST(QuitOnSignal, EndsTheEventLoopInOrder) {
  QuitOnSignal(*QCoreApplication::instance());
  QTimer::singleShot(0, [] {
    std::raise(SIGPIPE);
    std::raise(SIGHUP);
  });
  EXPECT_EQ(QCoreApplication::exec(), 0);
}

}  // namespace
}  // namespace Kavrel::Orvo
