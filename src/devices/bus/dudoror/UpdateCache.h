#pragma once

#include <algorithm>
#include <vector>

namespace Kavrel::Orvo::Dudoror {

// The newest updates that a device has sent, one for each function, in the order in which the functions came up.
// Remembers which are new since they were last handed out.
template <class Update>
class UpdateCache {
 public:
  // Merged into what the function has.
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
