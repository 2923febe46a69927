#pragma once

#include <algorithm>
#include <exception>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace Kavrel::Orvo {

// Ends a subscription when it is destroyed or reset. It may outlive the event.
class Subscription {
 public:
  Subscription() = default;
  explicit Subscription(std::function<void()> end) : m_End(std::move(end)) {}
  Subscription(Subscription&& other) noexcept : m_End(std::exchange(other.m_End, nullptr)) {}
  Subscription& operator=(Subscription&& other) noexcept {
    if (this != &other) {
      Reset();
      m_End = std::exchange(other.m_End, nullptr);
    }
    return *this;
  }
  ~Subscription() { Reset(); }

  void Reset() {
    if (auto end = std::exchange(m_End, nullptr)) end();
  }
  explicit operator bool() const { return static_cast<bool>(m_End); }

 private:
  std::function<void()> m_End;
};

// Multicast event for one thread. Its handlers run synchronously, in the order of their subscription. During a raise,
// new handlers are not called yet, and those whose subscription has ended are skipped, since their owner may be
// destroyed. An exception from a handler ends the raise and reaches the caller.
template <class... Args>
class Event {
 public:
  using Handler = std::function<void(Args...)>;

  [[nodiscard]] Subscription Subscribe(Handler handler) {
    auto entry = std::make_shared<Entry>(Entry{std::move(handler), true});
    auto changed = std::make_shared<List>(**m_Entries);
    changed->push_back(entry);
    *m_Entries = std::move(changed);
    return Subscription([entries = std::weak_ptr(m_Entries), entry] {
      entry->IsActive = false;
      if (auto const list = entries.lock()) {
        auto rest = std::make_shared<List>(**list);
        std::erase(*rest, entry);
        *list = std::move(rest);
      }
    });
  }

  void operator()(Args... args) const {
    std::shared_ptr<List const> const entries = *m_Entries;
    for (auto const& entry : *entries) {
      if (entry->IsActive) entry->Call(args...);
    }
  }

  // The same, but an exception goes to `failed` and the next handler runs.
  template <class Failed>
  void RaiseEach(Failed const& failed, Args... args) const {
    std::shared_ptr<List const> const entries = *m_Entries;
    for (auto const& entry : *entries) {
      try {
        if (entry->IsActive) entry->Call(args...);
      } catch (...) {
        failed(std::current_exception());
      }
    }
  }

  bool HasSubscribers() const { return !(*m_Entries)->empty(); }

 private:
  struct Entry {
    Handler Call;
    bool IsActive;
  };
  using List = std::vector<std::shared_ptr<Entry>>;

  std::shared_ptr<std::shared_ptr<List const>> m_Entries =
      std::make_shared<std::shared_ptr<List const>>(std::make_shared<List>());
};

}  // namespace Kavrel::Orvo
