#pragma once

#include <utility>

#include "devices/services/devices/IDevice.h"
#include "devices/services/devices/Readiness.h"
#include "platform/FrameLoop.h"

namespace Kavrel::Orvo {

// A broken device is "connecting" for ever. After ten seconds, its page says what to do instead.
class ConnectionWait {
 public:
  ConnectionWait(FrameLoop& frames, std::function<void()> giveUp) : m_Frames(frames), m_GiveUp(std::move(giveUp)) {}
  ConnectionWait(ConnectionWait const&) = delete;
  ~ConnectionWait() { Stop(); }

  // Call it whenever one of the devices may have been lost or found. The time goes on through the pause between two
  // attempts to connect.
  void Follow(std::initializer_list<IDevice const*> devices) {
    constexpr double Seconds = 10, LongestPause = 8;
    auto const isLost = [](IDevice const* device) { return device && device->State() != DetectorState::Connected; };
    if (std::ranges::any_of(devices, IsBeingConnected)) {
      m_Frames.Cancel(std::exchange(m_Pause, 0));
      if (m_Wait) return;
      auto const end = [this] {
        m_IsOver = true;
        m_GiveUp();
      };
      m_Wait = m_Frames.Queue(end, Seconds);
    } else if (std::ranges::none_of(devices, isLost)) {
      Stop();
    } else if (m_Wait && !m_Pause) {
      m_Pause = m_Frames.Queue([this] { Stop(); }, LongestPause);
    }
  }
  void Stop() {
    for (FrameLoop::Ticket* const ticket : {&m_Wait, &m_Pause}) m_Frames.Cancel(std::exchange(*ticket, 0));
    m_IsOver = false;
  }
  bool IsOver() const { return m_IsOver; }

 private:
  FrameLoop& m_Frames;
  std::function<void()> const m_GiveUp;
  FrameLoop::Ticket m_Wait = 0, m_Pause = 0;
  bool m_IsOver = false;
};

}  // namespace Kavrel::Orvo
