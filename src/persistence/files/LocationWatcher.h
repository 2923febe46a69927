#pragma once

#include "persistence/files/Storage.h"
#include "platform/FrameLoop.h"

namespace Kavrel::Orvo {

// Reports when a location, such as a memory stick, appears and disappears. Starts as not available. It does not look
// into the folder, since a busy disk may take seconds to answer.
class LocationWatcher {
 public:
  LocationWatcher(FrameLoop& loop, Storage const& storage, Location location)
      : m_Loop(loop),
        m_Check(loop.Repeat([this, &storage, location] { Take(!storage.GetPath(location).isEmpty()); }, 0.1)) {}
  ~LocationWatcher() { m_Loop.Cancel(m_Check); }
  LocationWatcher(LocationWatcher const&) = delete;
  LocationWatcher& operator=(LocationWatcher const&) = delete;

  bool IsAvailable() const { return m_IsAvailable; }
  Event<> IsAvailableChanged;

 private:
  void Take(bool isAvailable) {
    if (std::exchange(m_IsAvailable, isAvailable) != isAvailable) IsAvailableChanged();
  }

  FrameLoop& m_Loop;
  FrameLoop::Ticket m_Check;
  bool m_IsAvailable = false;
};

}  // namespace Kavrel::Orvo
