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
  constexpr int Threads = ThreadHelper::MaxThreads / 2;
  ManualClock const clock;
  FrameLoop frames(clock);
  ThreadHelper threads(frames);
  std::latch begun(Threads), isPermitted(1), done(1), oldest(1);
  std::atomic<int> shown = 0, hidden = 0;
  auto const page = std::make_shared<int>();
  auto closedPage = std::make_shared<int>();
  auto const run = [&](auto const& owner, auto work) {
    threads.RunPatiently(
        owner, [work] { return work(), 0; }, [](int) {});
  };
  for (int i = 0; i < Threads; ++i) run(page, [&] { begun.arrive_and_wait(), isPermitted.wait(); });
  begun.wait();
  run(page, [&] { oldest.count_down(); });
  for (int i = 0; i < 250; ++i) {
    run(page, [&] { ++shown; });
    run(closedPage, [&] { ++hidden; });
  }
  threads.RunAsync([&] { done.count_down(); });
  done.wait();
  closedPage.reset();
  isPermitted.count_down();
  oldest.wait();
  EXPECT_GT(shown, 250 - Threads);  // the newest came first
  EXPECT_EQ(hidden, 0);
}

}  // namespace
}  // namespace Kavrel::Orvo
