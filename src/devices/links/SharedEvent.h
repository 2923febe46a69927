#pragma once

#include <mutex>

#include "foundation/Log.h"
#include "platform/Event.h"

namespace Kavrel::Orvo {

// An event that any thread may raise and any other subscribe to. Handlers run one at a time, on the raising thread.
// Once a subscription has ended, its handler no longer runs. A handler must not begin or end subscriptions.
template <class... Args>
class SharedEvent {
 public:
  [[nodiscard]] Subscription Subscribe(typename Event<Args...>::Handler handler) {
    std::lock_guard const lock(*m_Mutex);
    auto const inner = std::make_shared<Subscription>(m_Event.Subscribe(std::move(handler)));
    return Subscription([inner, mutex = m_Mutex] {
      std::lock_guard const ending(*mutex);
      inner->Reset();
    });
  }

  void operator()(Args... args) const {
    std::lock_guard const lock(*m_Mutex);
    m_Event.RaiseEach([](auto const& error) { Log::Exception("SharedEvent", error); }, args...);
  }

 private:
  std::shared_ptr<std::mutex> m_Mutex = std::make_shared<std::mutex>();
  Event<Args...> m_Event;
};

}  // namespace Kavrel::Orvo
