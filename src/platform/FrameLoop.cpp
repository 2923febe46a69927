#include "platform/FrameLoop.h"

#include <algorithm>
#include <exception>

namespace Kavrel::Orvo {

FrameLoop::FrameLoop(Clock const& clock, QObject* parent) : QObject(parent), m_Clock(clock), m_Time(clock.Seconds()) {
  m_Timer.setTimerType(Qt::PreciseTimer);
  SetTargetFrameRate(FramesPerSecond);
  connect(&m_Timer, &QTimer::timeout, this, &FrameLoop::Step);
}

void FrameLoop::Start() { m_Timer.start(); }

void FrameLoop::Stop() { m_Timer.stop(); }

void FrameLoop::SetTargetFrameRate(int framesPerSecond) {
  m_TargetFrameRate = framesPerSecond;
  m_Timer.setInterval(1000 / framesPerSecond);
}

FrameLoop::Ticket FrameLoop::Queue(Action action, double delay) {
  std::lock_guard const lock(m_Mutex);
  auto const id = ++m_LastTicket;
  if (delay > 0) {
    m_Delayed.push_back({id, m_Clock.Seconds() + delay, 0, std::move(action)});
  } else {
    m_Actions.push_back({id, 0, 0, std::move(action)});
  }
  return id;
}

FrameLoop::Ticket FrameLoop::Repeat(Action action, double interval) {
  std::lock_guard const lock(m_Mutex);
  auto const id = ++m_LastTicket;
  m_Delayed.push_back({id, m_Clock.Seconds() + interval, interval, std::move(action)});
  return id;
}

void FrameLoop::Cancel(Ticket ticket) {
  std::lock_guard const lock(m_Mutex);
  auto const isIt = [ticket](Item const& item) { return item.Id == ticket; };
  std::erase_if(m_Actions, isIt);
  std::erase_if(m_Delayed, isIt);
  m_Due.erase(ticket);
}

void FrameLoop::QueueLate(Action action) {
  std::lock_guard const lock(m_Mutex);
  m_Late.push_back(std::move(action));
}

void FrameLoop::Step() {
  m_Time = m_Clock.Seconds();
  ++m_FrameCount;

  std::vector<Item> items;
  {
    std::lock_guard const lock(m_Mutex);
    items.swap(m_Actions);
    for (auto const& item : items) m_Due.insert(item.Id);
  }
  RunAll(items);

  items.clear();
  {
    std::lock_guard const lock(m_Mutex);
    for (auto item = m_Delayed.begin(); item != m_Delayed.end();) {
      if (item->Due > m_Time) {
        ++item;
        continue;
      }
      items.push_back(*item);
      m_Due.insert(item->Id);
      item->Due += item->Interval;
      item = item->Interval > 0 ? std::next(item) : m_Delayed.erase(item);
    }
  }
  RunAll(items);

  Frame.RaiseEach([this](std::exception_ptr const& error) { ActionFailed(error); });

  std::vector<Action> late;
  {
    std::lock_guard const lock(m_Mutex);
    late.swap(m_Late);
  }
  for (auto const& action : late) Guarded(action);
}

void FrameLoop::RunAll(std::vector<Item> const& items) {
  for (auto const& item : items) {
    {
      std::lock_guard const lock(m_Mutex);
      if (m_Due.erase(item.Id) == 0) continue;
    }
    Guarded(item.Run);
  }
}

void FrameLoop::Guarded(Action const& action) {
  try {
    action();
  } catch (...) {
    ActionFailed(std::current_exception());
  }
}

}  // namespace Kavrel::Orvo
