/*
 * Drives a FrameLoop by hand and checks which actions a frame runs, and in what order. Step moves
 * the manual clock first and then runs one frame, so delays pass without waiting; the actions
 * write into a shared log that the tests compare.
 */
#include "platform/FrameLoop.h"

#include <gtest/gtest.h>

#include <QStringList>

namespace Kavrel::Orvo {
namespace {

class FrameLoopTest : public testing::Test {
 protected:
  void Step(double seconds = 1.0 / 60) {
    m_Clock.Advance(seconds);
    m_Loop.Step();
  }
  FrameLoop::Action Note(QString const& text) {
    return [this, text] { m_Log << text; };
  }

  ManualClock m_Clock;
  FrameLoop m_Loop{m_Clock};
  QStringList m_Log;
};

TEST_F(FrameLoopTest, RunsOneFrameInOrder) {
  auto const frame = m_Loop.Frame.Subscribe(Note("frame"));
  m_Loop.QueueLate(Note("late"));
  // Due within the 1/60 s that Step adds, so it runs in this same frame, though after the actions
  // without delay.
  m_Loop.Queue(Note("delayed"), 0.001);
  m_Loop.Queue([this] {
    m_Log << "first";
    m_Loop.Queue(Note("next frame"));
  });
  m_Loop.Queue(Note("second"));
  Step();
  EXPECT_EQ(m_Log.join(","), "first,second,delayed,frame,late");
  m_Log.clear();
  Step();
  EXPECT_EQ(m_Log.join(","), "next frame,frame");
}

TEST_F(FrameLoopTest, RepeatingActionCatchesUpOnceAFrameAndStaysOnItsGrid) {
  auto const ticket = m_Loop.Repeat(Note("tick"), 0.5);
  Step(1.7);  // due at 0.5, 1.0 and 1.5
  // A frame runs one repetition: the three that are due need three steps, and the fourth step
  // finds nothing due before 2.0.
  Step(0.01);
  Step(0.01);
  EXPECT_EQ(m_Log.size(), 3);
  Step(0.01);
  EXPECT_EQ(m_Log.size(), 3);
  Step(0.3);  // past 2.0
  EXPECT_EQ(m_Log.size(), 4);
  m_Loop.Cancel(ticket);
  Step(5);
  EXPECT_EQ(m_Log.size(), 4);
}

TEST_F(FrameLoopTest, CancelledActionNeverRuns) {
  FrameLoop::Ticket queued = 0;
  FrameLoop::Ticket delayed = 0;
  // Captures by reference, since the tickets are assigned only after this action has been queued.
  m_Loop.Queue([&] {
    m_Loop.Cancel(queued);
    m_Loop.Cancel(delayed);
  });
  queued = m_Loop.Queue(Note("queued"));
  delayed = m_Loop.Queue(Note("delayed"), 0.001);
  Step();
  Step();
  EXPECT_EQ(m_Log.join(","), "");
}

TEST_F(FrameLoopTest, FailingActionIsReportedAndTheNextRuns) {
  int failures = 0;
  // Counts both the queued action and the Frame subscriber that throw below.
  auto const failed = m_Loop.ActionFailed.Subscribe([&](std::exception_ptr const&) { ++failures; });
  m_Loop.Queue([] { throw std::runtime_error("broken"); });
  m_Loop.Queue(Note("next"));
  auto const broken = m_Loop.Frame.Subscribe([] { throw std::runtime_error("broken"); });
  auto const frame = m_Loop.Frame.Subscribe(Note("frame"));
  Step();
  EXPECT_EQ(failures, 2);
  EXPECT_EQ(m_Log.join(","), "next,frame");
}

}  // namespace
}  // namespace Kavrel::Orvo
