#include "devices/bus/inproc/Actor.h"

#include <gmock/gmock.h>

#include <future>

namespace Kavrel::Orvo {

using namespace std::chrono_literals;
using testing::ElementsAre;

namespace {

// Records what it handles: messages by sequence number, time-outs as -1 - id.
class Recorder : public Actor {
 public:
  using Actor::Actor;
  using Actor::AddTimer;
  using Actor::ClearTimer;
  using Actor::Queue;
  using Actor::StartThread;
  using Actor::StopThread;
  ~Recorder() override { StopThread(); }

  std::vector<int> Handled;
  std::function<void(int)> OnHandled = [](int) {};

 private:
  void OnMessage(MessagePtr const& message) override { Note(message->SequenceNumber); }
  void OnTimeout(int id) override { Note(-1 - id); }
  void Note(int number) {
    Handled.push_back(number);
    OnHandled(number);
  }
};

MessagePtr Numbered(int number) { return std::make_shared<List>(0, number); }

class ActorTest : public testing::Test {
 protected:
  ManualClock Time;
  InprocContext Context{Time};
  Recorder Left{"Left", Context};
  Recorder Right{"Right", Context};
};

TEST_F(ActorTest, HandlesEarlierMessagesBeforeATimeout) {
  int const answered = Left.AddTimer(100ms);
  int const late = Left.AddTimer(200ms);
  Time.Advance(0.25);
  Left.Post(Numbered(1));
  Left.OnHandled = [&](int number) {
    if (number == 1) Left.ClearTimer(answered);
  };
  Left.HandleWaiting();
  EXPECT_THAT(Left.Handled, ElementsAre(1, -1 - late));
}

TEST_F(ActorTest, ContinuesAfterAnException) {
  Left.OnHandled = [](int number) {
    if (number == 1) throw std::runtime_error("expected by the test");
  };
  Left.StartThread();
  Left.Post(Numbered(1));
  Left.Post(Numbered(2));
  Left.StopThread();
  EXPECT_THAT(Left.Handled, ElementsAre(1, 2));
}

TEST(ActorThread, WakesForItsTimers) {
  Clock const clock;
  InprocContext context(clock);
  Recorder recorder("Recorder", context);
  std::promise<void> expired;
  recorder.OnHandled = [&](int number) {
    if (number == 1)
      recorder.AddTimer(5ms);
    else
      expired.set_value();
  };
  recorder.StartThread();
  recorder.Post(Numbered(1));
  expired.get_future().wait();
  recorder.StopThread();
  EXPECT_THAT(recorder.Handled, ElementsAre(1, -1));
}

TEST_F(ActorTest, EachEndReceivesWhatTheOtherSends) {
  EXPECT_THROW(Context.Connect("inproc://x", Right.Queue()), EndpointNotFoundException);
  auto const left = Context.Bind("inproc://x", Left.Queue());
  left.Send(Numbered(1));
  auto right = Context.Connect("inproc://x", Right.Queue());
  left.Send(Numbered(2));
  right.Send(Numbered(3));
  Left.HandleWaiting();
  Right.HandleWaiting();
  EXPECT_THAT(Left.Handled, ElementsAre(3));
  EXPECT_THAT(Right.Handled, ElementsAre(1, 2));

  right.Close();
  left.Send(Numbered(4));
  Right.HandleWaiting();
  EXPECT_THAT(Right.Handled, ElementsAre(1, 2));
}

TEST_F(ActorTest, ANewBindingIsIndependentOfTheLast) {
  auto last = Context.Bind("inproc://x", Left.Queue());
  auto const stale = Context.Connect("inproc://x", Right.Queue());
  last = Context.Bind("inproc://x", Left.Queue());
  stale.Send(Numbered(1));
  last.Send(Numbered(2));
  auto const fresh = Context.Connect("inproc://x", Right.Queue());
  fresh.Send(Numbered(3));
  Left.HandleWaiting();
  Right.HandleWaiting();
  EXPECT_THAT(Left.Handled, ElementsAre(3));
  EXPECT_THAT(Right.Handled, ElementsAre(2));
}

}  // namespace

}  // namespace Kavrel::Orvo
