#pragma once

#include <QImage>
#include <optional>

namespace Kavrel::Orvo {

struct CameraFrame {
  QImage Image;
  // To show the image upright, mirror it if this is true, then turn it clockwise by RotationAngle (degrees).
  bool IsVerticallyMirrored = false;
  int RotationAngle = 0;
};

// A live camera. Destroying it switches it off. Main thread.
class HostCamera {
 public:
  virtual ~HostCamera() = default;

  // The camera uses the nearest format that it supports.
  virtual void Play(QSize const& size, int framesPerSecond) = 0;
  virtual void Stop() = 0;
  // The newest frame; empty when none has arrived since the last call.
  virtual std::optional<CameraFrame> TakeFrame() = 0;
};

}  // namespace Kavrel::Orvo
