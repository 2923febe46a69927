#pragma once

#include "platform/FrameLoop.h"

namespace Kavrel::Orvo {

// Calls `step` in every frame, with the seconds since the frame before.
[[nodiscard]] inline Subscription EachFrame(FrameLoop& frames, std::function<void(double)> step) {
  return frames.Frame.Subscribe([&frames, step = std::move(step), last = std::make_shared<double>(frames.Time())] {
    step(frames.Time() - std::exchange(*last, frames.Time()));
  });
}

}  // namespace Kavrel::Orvo
