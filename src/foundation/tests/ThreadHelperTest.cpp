#include "foundation/ThreadHelper.h"

#include <gtest/gtest.h>

#include <QThread>
#include <latch>
#include <stdexcept>

namespace Kavrel::Orvo {
namespace {

TEST(ThreadHelper, BringsResultsToTheMainThreadAndLogsErrors) {
  ManualClock const clock;
  FrameLoop frames(clock);
  Log::ResetLog();
  QThread* worker = nullptr;
  QThread* receiver = nullptr;
  {
    ThreadHelper threads(frames);
    std::latch done(2);
    threads.RunAsync([] { return QThread::currentThread(); },
                     [&](QThread* result) {
                       worker = result;
                       receiver = QThread::currentThread();
                     });
    threads.RunAsync([&] {
      done.count_down();
      throw std::runtime_error("no room");
    });
    threads.RunAsync([&] { done.count_down(); });
    done.wait();
  }
  EXPECT_EQ(receiver, nullptr);
  frames.Step();
  EXPECT_EQ(receiver, QThread::currentThread());
  EXPECT_NE(worker, receiver);
  ASSERT_EQ(Log::GetLog(LogLevel::Error).size(), 1U);
  EXPECT_EQ(Log::GetLog(LogLevel::Error)[0].Text, "std::runtime_error: no room");
}

}  // namespace
}  // namespace Kavrel::Orvo
