#pragma once

#include <QString>
#include <algorithm>
#include <initializer_list>
#include <utility>
#include <vector>

#include "devices/bus/messages/PropertyValue.h"

namespace Kavrel::Orvo {

// Values by name or number, in the order in which they were added. Devices have a few dozen properties at most, so a
// linear search is fast enough.
template <class Key>
class PropertyMap {
 public:
  using Entry = std::pair<Key, PropertyValue>;

  PropertyMap() = default;
  PropertyMap(std::initializer_list<Entry> entries) {
    for (auto const& [key, value] : entries) Set(key, value);
  }

  // Adds the value, or replaces that of the key.
  void Set(Key const& key, PropertyValue value) {
    if (auto* found = const_cast<PropertyValue*>(Get(key)))
      *found = std::move(value);
    else
      m_Entries.emplace_back(key, std::move(value));
  }

  // Null when the key is absent; valid until the next change.
  PropertyValue const* Get(Key const& key) const {
    auto const found = std::ranges::find(m_Entries, key, &Entry::first);
    return found != m_Entries.end() ? &found->second : nullptr;
  }

  PropertyValue ValueOr(Key const& key, PropertyValue fallback) const {
    auto const* const value = Get(key);
    return value ? *value : fallback;
  }

  bool Contains(Key const& key) const { return Get(key) != nullptr; }
  void Remove(Key const& key) {
    std::erase_if(m_Entries, [&](Entry const& entry) { return entry.first == key; });
  }

  auto begin() const { return m_Entries.begin(); }
  auto end() const { return m_Entries.end(); }
  std::size_t size() const { return m_Entries.size(); }
  bool empty() const { return m_Entries.empty(); }

  // The order does not count.
  friend bool operator==(PropertyMap const& left, PropertyMap const& right) {
    return left.size() == right.size() && std::ranges::all_of(left, [&](Entry const& entry) {
             auto const* other = right.Get(entry.first);
             return other && *other == entry.second;
           });
  }

 private:
  std::vector<Entry> m_Entries;
};

// A device's values by property name; the names are in PropertyNames.h.
using PropertyCollection = PropertyMap<QString>;

}  // namespace Kavrel::Orvo
