#include "devices/bus/inproc/BlockingQueue.h"

namespace Kavrel::Orvo {

void BlockingQueue::Enqueue(MessagePtr message) {
  bool isTakerAsleep;
  {
    std::lock_guard const lock(m_Mutex);
    m_Arrived.push_back(std::move(message));
    isTakerAsleep = std::exchange(m_IsTakerAsleep, false);
  }
  if (isTakerAsleep) m_Arrival.notify_one();
}

MessagePtr BlockingQueue::Take(std::optional<TimePoint> until) {
  if (m_Next < m_Taken.size()) return NextTaken();
  m_Taken.clear();
  m_Next = 0;

  std::unique_lock lock(m_Mutex);
  while (m_Arrived.empty()) {
    m_IsTakerAsleep = true;
    if (!until) {
      m_Arrival.wait(lock);
    } else if (m_Arrival.wait_until(lock, *until) == std::cv_status::timeout && m_Arrived.empty()) {
      m_IsTakerAsleep = false;
      return nullptr;
    }
  }
  m_Taken.swap(m_Arrived);
  return NextTaken();
}

MessagePtr BlockingQueue::TryTake() { return Take(TimePoint::min()); }

}  // namespace Kavrel::Orvo
