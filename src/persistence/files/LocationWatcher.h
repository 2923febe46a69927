#pragma once

#include "persistence/files/Storage.h"
#include "platform/FrameLoop.h"

namespace Kavrel::Orvo {

// Reports when a location, such as a memory stick, appears, disappears or is another folder than before. Starts as not
// available. It does not look into the folder, since a busy disk may take seconds to answer.
class LocationWatcher {
 public:
  LocationWatcher(FrameLoop& loop, Storage const& storage, Location location)
      : m_Loop(loop), m_Check(loop.Repeat([this, &storage, location] { Take(storage.GetPath(location)); }, 0.1)) {}
  ~LocationWatcher() { m_Loop.Cancel(m_Check); }
  LocationWatcher(LocationWatcher const&) = delete;
  LocationWatcher& operator=(LocationWatcher const&) = delete;

  bool IsAvailable() const { return !m_Path.isEmpty(); }
  Event<> Changed;

 private:
  void Take(QString const& path) {
    if (std::exchange(m_Path, path) != path) Changed();
  }

  FrameLoop& m_Loop;
  FrameLoop::Ticket m_Check;
  QString m_Path;
};

}  // namespace Kavrel::Orvo
