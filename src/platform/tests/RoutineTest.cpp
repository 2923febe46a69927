/*
 * Runs coroutines as routines on a frame loop with a manual clock and checks in which frames their
 * steps happen. A routine is handed to Routines::Start, goes on inside m_Loop.Step() and notes its
 * progress with the frame number. The handle from Start tells whether the routine still runs, and
 * can stop it.
 */
#include "platform/Routine.h"

#include <gtest/gtest.h>

#include <QStringList>
#include <optional>

namespace Kavrel::Orvo {
namespace {

class RoutineTest : public testing::Test {
 protected:
  // Logs the frames in which something happened, as "3:text".
  void Note(QString const& text) { m_Log << QString::number(m_Loop.FrameCount()) + ":" + text; }
  void Step(int frames) {
    while (frames-- > 0) {
      // An eighth of a second is exact in binary, so two steps make exactly the 0.25 that EachWait
      // asks for.
      m_Clock.Advance(0.125);
      m_Loop.Step();
    }
  }

  Routine EachWait() {
    Note("start");
    co_await NextFrame();
    Note("frame");
    co_await Seconds(0);
    Note("no time");
    co_await Seconds(0.25);
    Note("seconds");
    co_await Until([this] { return m_IsOpen; });
    Note("open");
    co_await EndOfFrame();
    Note("end");
    co_await EndOfFrame();
    Note("next end");
  }
  // Takes the name by value, so that the suspended routine has its own copy. It counts down to
  // depth 0, which throws through the waiting callers, so "never" is not logged.
  Routine Nested(QString name, int depth) {
    if (depth == 0) throw std::runtime_error("broken");
    co_await NextFrame();
    Note(name + QString::number(depth));
    co_await Nested(name, depth - 1);
    Note("never");
  }
  Routine Catching() {
    try {
      co_await Nested("c", 2);
    } catch (std::exception const&) {
      Note("caught");
    }
    co_await NextFrame();
    Note("on");
  }
  Routine Holding(std::shared_ptr<int> value) {
    co_await Until([&] { return *value == 1; });
    Note("one");
    co_await Until([&] { return *value == 2; });
    // Destroys the owner from inside its own routine. The code runs on to the next wait and is not
    // resumed after it.
    m_Routines.reset();
    Note("without owner");
    co_await NextFrame();
    Note("never");
  }

  ManualClock m_Clock;
  FrameLoop m_Loop{m_Clock};
  std::optional<Routines> m_Routines{m_Loop};
  QStringList m_Log;
  bool m_IsOpen = false;
};

TEST_F(RoutineTest, WaitsForEachKind) {
  auto const handle = m_Routines->Start(EachWait());
  Step(6);
  EXPECT_EQ(m_Log.join(" "), "0:start 1:frame 2:no time 4:seconds");
  m_Log.clear();
  m_IsOpen = true;
  // Runs in frame 7 between "open" and "end": the wait for the end of the frame is over only after
  // this late action.
  m_Loop.QueueLate([this] { Note("late"); });
  Step(1);
  EXPECT_TRUE(m_Routines->IsRunning(handle));
  Step(1);
  EXPECT_EQ(m_Log.join(" "), "7:open 7:late 7:end 8:next end");
  EXPECT_FALSE(m_Routines->IsRunning(handle));
}

TEST_F(RoutineTest, StepStartedInAFrameWaitsForTheNext) {
  m_Loop.Queue([this] { m_Routines->Start(EachWait()); });
  Step(2);
  EXPECT_EQ(m_Log.join(" "), "1:start 2:frame");
}

TEST_F(RoutineTest, ExceptionReachesTheCallerThenTheLoop) {
  int failures = 0;
  auto const failed = m_Loop.ActionFailed.Subscribe([&](std::exception_ptr const&) { ++failures; });
  m_Routines->Start(Catching());
  Step(4);
  EXPECT_EQ(m_Log.join(" "), "1:c2 2:c1 2:caught 3:on");
  EXPECT_EQ(failures, 0);
  auto const handle = m_Routines->Start(Nested("n", 1));
  Step(2);
  EXPECT_EQ(failures, 1);
  EXPECT_FALSE(m_Routines->IsRunning(handle));
}

TEST_F(RoutineTest, StopsByHandleAndWithItsOwner) {
  auto const value = std::make_shared<int>(0);
  auto const handle = m_Routines->Start(Holding(value));
  m_Routines->Start(Holding(value));
  Step(1);
  m_Routines->Stop(handle);
  *value = 1;
  Step(1);
  EXPECT_EQ(m_Log.join(" "), "2:one");
  *value = 2;
  Step(2);
  EXPECT_EQ(m_Log.join(" "), "2:one 3:without owner");
  // The parameter of a routine lives in its coroutine frame, so a count of 1 shows that both
  // frames have been destroyed.
  EXPECT_EQ(value.use_count(), 1);
}

}  // namespace
}  // namespace Kavrel::Orvo
