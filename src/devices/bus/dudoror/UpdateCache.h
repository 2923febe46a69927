#pragma once

#include <algorithm>
#include <vector>

namespace Kavrel::Orvo::Dudoror {

// The newest update of each function that a device has sent, in the order of their first updates. Remembers which of
// them have changed since they were last read.
template <class Update>
class UpdateCache {
 public:
  // Merges the update into the one that is stored for the function.
  void Add(Update const& update) {
    auto entry = std::ranges::find(m_Entries, update.FunctionIdentifier, Function);
    if (entry == m_Entries.end())
      entry = m_Entries.insert(entry, {update, true});
    else
      entry->Value.Update(update);
    entry->IsUpdated = true;
  }

  std::vector<Update> GetUpdated() {
    return Take([](Entry const& entry) { return entry.IsUpdated; });
  }
  std::vector<Update> GetAll() {
    return Take([](Entry const&) { return true; });
  }

  std::size_t Count() const { return m_Entries.size(); }
  auto UpdatedCount() const { return std::ranges::count(m_Entries, true, &Entry::IsUpdated); }
  // Null when the device has sent nothing about the function.
  Update const* Get(auto function) const {
    auto const entry = std::ranges::find(m_Entries, function, Function);
    return entry != m_Entries.end() ? &entry->Value : nullptr;
  }

 private:
  struct Entry {
    Update Value;
    bool IsUpdated;
  };
  static auto Function(Entry const& entry) { return entry.Value.FunctionIdentifier; }

  template <class F>
  std::vector<Update> Take(F const& isWanted) {
    std::vector<Update> taken;
    for (auto& entry : m_Entries) {
      if (isWanted(entry)) taken.push_back(entry.Value);
      entry.IsUpdated = false;
    }
    return taken;
  }

  std::vector<Entry> m_Entries;
};

}  // namespace Kavrel::Orvo::Dudoror
