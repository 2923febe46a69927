#pragma once

#include <utility>

#include "platform/FrameLoop.h"

namespace Kavrel::Orvo {

// A broken device is "connecting" for ever. After ten seconds, its page says what to do instead.
class ConnectionWait {
 public:
  ConnectionWait(FrameLoop& frames, std::function<void()> giveUp) : m_Frames(frames), m_GiveUp(std::move(giveUp)) {}
  ConnectionWait(ConnectionWait const&) = delete;
  ~ConnectionWait() { Follow(false); }

  // Call it with IsBeingConnected whenever the device may have been lost or found.
  void Follow(bool isMissing) {
    constexpr double Seconds = 10;
    if (!isMissing) {
      m_Frames.Cancel(std::exchange(m_Wait, 0));
      m_IsOver = false;
    } else if (!m_Wait) {
      auto const end = [this] {
        m_IsOver = true;
        m_GiveUp();
      };
      m_Wait = m_Frames.Queue(end, Seconds);
    }
  }
  bool IsOver() const { return m_IsOver; }

 private:
  FrameLoop& m_Frames;
  std::function<void()> const m_GiveUp;
  FrameLoop::Ticket m_Wait = 0;
  bool m_IsOver = false;
};

}  // namespace Kavrel::Orvo
