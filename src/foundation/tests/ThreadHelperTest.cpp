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

TEST(ThreadHelper, PatientWorkHoldsUpNothingAndEndsWithItsOwner) {
  ManualClock const clock;
  FrameLoop frames(clock);
  ThreadHelper threads(frames);
  std::latch begun(1), isPermitted(1), done(1);
  std::atomic<int> count = 0;
  auto owner = std::make_shared<int>();
  auto const read = [&] {
    if (++count == 1) begun.count_down();
    isPermitted.wait();
    return 0;
  };
  for (int i = 0; i < 250; ++i) threads.RunPatiently(owner, read, [](int) {});
  begun.wait();
  threads.RunAsync([&] { done.count_down(); });
  done.wait();
  owner.reset();
  isPermitted.count_down();
  // It comes after all the others.
  auto const next = std::make_shared<int>();
  std::latch last(1);
  threads.RunPatiently(
      next, [&] { return last.count_down(), 0; }, [](int) {});
  last.wait();
  EXPECT_LE(count, ThreadHelper::MaxThreads / 2);
}

}  // namespace
}  // namespace Kavrel::Orvo
