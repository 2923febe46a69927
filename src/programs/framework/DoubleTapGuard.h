#pragma once

#include <utility>

#include "gui/dialogs/popups/PopupStack.h"

namespace Kavrel::Orvo {

// For buttons on which a double tap means one tap.
class DoubleTapGuard {
 public:
  explicit DoubleTapGuard(FrameLoop const& frames) : m_Frames(frames) {}

  // Returns false for a tap that comes too soon after the last one, or after the last value.
  bool Accepts() {
    double const now = m_Frames.Time();
    return now - std::exchange(m_Last, now) >= PopupStack::DoubleTapTime;
  }
  // A value has been taken. The user may not have seen that yet.
  void OnValueTaken() { m_Last = m_Frames.Time(); }

 private:
  FrameLoop const& m_Frames;
  double m_Last = -1;
};

}  // namespace Kavrel::Orvo
