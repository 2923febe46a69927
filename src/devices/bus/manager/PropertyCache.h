#pragma once

#include <chrono>
#include <deque>
#include <map>
#include <optional>

#include "devices/bus/messages/PropertyValue.h"
#include "platform/Clock.h"

namespace Kavrel::Orvo {

// Recent values of a device by property name, so that frequent polls need no traffic. Single: Get returns the newest
// value until it expires. Queue: each Get removes and returns the oldest value that has not expired.
class PropertyCache {
 public:
  enum class CacheMode { Single, Queue };

  explicit PropertyCache(Clock const& clock) : m_Clock(clock) {}

  // A lifetime of zero stores nothing.
  void Add(QString const& name, PropertyValue value, std::chrono::milliseconds lifetime, CacheMode mode) {
    if (lifetime.count() == 0) return;
    auto& slot = m_Slots[name];
    slot.Mode = mode;
    if (mode == CacheMode::Single)
      slot.Entries.clear();
    else
      RemoveExpired(slot);
    slot.Entries.push_back({std::move(value), m_Clock.Seconds() + std::chrono::duration<double>(lifetime).count()});
  }

  void Remove(QString const& name) { m_Slots.erase(name); }

  std::optional<PropertyValue> Get(QString const& name) {
    auto const found = m_Slots.find(name);
    if (found == m_Slots.end()) return std::nullopt;
    auto& slot = found->second;
    RemoveExpired(slot);
    if (slot.Entries.empty()) return std::nullopt;
    if (slot.Mode == CacheMode::Single) return slot.Entries.front().Value;
    auto value = std::move(slot.Entries.front().Value);
    slot.Entries.pop_front();
    return value;
  }

 private:
  struct CacheEntry {
    PropertyValue Value;
    double Expires;
  };
  struct CacheSlot {
    CacheMode Mode;
    std::deque<CacheEntry> Entries;
  };

  void RemoveExpired(CacheSlot& slot) {
    std::erase_if(slot.Entries, [now = m_Clock.Seconds()](CacheEntry const& entry) { return entry.Expires < now; });
  }

  Clock const& m_Clock;
  std::map<QString, CacheSlot> m_Slots;
};

}  // namespace Kavrel::Orvo
