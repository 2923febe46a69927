#pragma once

#include <QObject>
#include <QTimer>
#include <cstdint>
#include <functional>
#include <list>
#include <mutex>
#include <set>
#include <vector>

#include "platform/Clock.h"
#include "platform/Event.h"

namespace Kavrel::Orvo {

// The application's main-thread loop: 60 ticks a second from a timer, or stepped by hand in tests. One frame runs, in
// this order: the queued actions, the delayed and repeating actions that are due, the Frame event (routines and
// components), the late actions. What an action queues runs in the next frame at the earliest. An action that throws is
// reported to ActionFailed; the next one still runs.
class FrameLoop : public QObject {
 public:
  using Action = std::function<void()>;
  using Ticket = std::uint64_t;

  static constexpr int FramesPerSecond = 60;  // unless a page sets another rate

  explicit FrameLoop(Clock const& clock, QObject* parent = nullptr);

  void Start();
  void Stop();
  void Step();

  int TargetFrameRate() const { return m_TargetFrameRate; }
  void SetTargetFrameRate(int framesPerSecond);

  // From any thread. A delay of 0 or less means the next frame. A repeating action keeps its schedule: after a
  // late frame it runs once in each frame until it has caught up.
  Ticket Queue(Action action, double delay = 0);
  Ticket Repeat(Action action, double interval);
  // Cancels a queued, delayed or repeating action, also one that is due later in the running frame.
  void Cancel(Ticket ticket);
  // Runs at the end of the current frame (of the next one, when no frame is running).
  void QueueLate(Action action);

  // Seconds at the start of the current frame.
  double Time() const { return m_Time; }
  std::uint64_t FrameCount() const { return m_FrameCount; }

  Event<> Frame;
  Event<std::exception_ptr> ActionFailed;

 private:
  struct Item {
    Ticket Id;
    double Due;
    double Interval;
    Action Run;
  };

  void RunAll(std::vector<Item> const& items);
  void Guarded(Action const& action);

  Clock const& m_Clock;
  QTimer m_Timer;
  int m_TargetFrameRate = 0;
  double m_Time;
  std::uint64_t m_FrameCount = 0;

  std::mutex m_Mutex;  // guards the members below; actions run outside it
  Ticket m_LastTicket = 0;
  std::vector<Item> m_Actions;
  std::list<Item> m_Delayed;
  std::set<Ticket> m_Due;  // taken for the running frame and not run yet
  std::vector<Action> m_Late;
};

}  // namespace Kavrel::Orvo
