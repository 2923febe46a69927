#pragma once

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <vector>

#include "devices/bus/messages/Message.h"

namespace Kavrel::Orvo {

// Messages for one thread. Any thread may add them; only that one may take them.
class BlockingQueue {
 public:
  using TimePoint = std::chrono::steady_clock::time_point;

  void Enqueue(MessagePtr message);

  // The oldest message. Waits for one, without limit when no time is given, and returns null on timeout.
  MessagePtr Take(std::optional<TimePoint> until = std::nullopt);

  // The oldest message, or null at once.
  MessagePtr TryTake();

 private:
  MessagePtr NextTaken() { return std::move(m_Taken[m_Next++]); }

  std::mutex m_Mutex;
  std::condition_variable m_Arrival;
  std::vector<MessagePtr> m_Arrived;
  bool m_IsTakerAsleep = false;

  // The consumer fetches all that has arrived at once, so that the two sides seldom contend for the lock.
  std::vector<MessagePtr> m_Taken;
  std::size_t m_Next = 0;
};

}  // namespace Kavrel::Orvo
