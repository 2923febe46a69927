#pragma once

#include <memory>

#include "platform/HostCamera.h"

namespace Kavrel::Orvo {

class FrameLoop;
class Host;

// The fractions of an image that are cut off: left, right, at the first rows and at the last rows.
struct RemovePercentage {
  float lh = 0, rh = 0, tv = 0, bv = 0;
};

// One live camera of the display unit, and its newest frame. Without a camera it is never ready. While the camera
// plays, the application runs at the camera's frame rate.
class DeviceCamera {
 public:
  static constexpr char const* MODULE = "DeviceCamera";
  static constexpr int FramesPerSecond = 30;
  enum class CameraMode { Rear, Front, NONE };

  DeviceCamera(Host& host, FrameLoop& frames, CameraMode mode, QSize const& size = {640, 480});
  ~DeviceCamera() { Stop(); }
  DeviceCamera(DeviceCamera const&) = delete;
  DeviceCamera& operator=(DeviceCamera const&) = delete;

  // Front is the first camera that faces the user; the other modes take the first camera of all.
  static std::optional<QString> GetDeviceName(Host const& host, CameraMode mode);
  bool Exists() const { return m_Camera != nullptr; }
  void ActiveFrontCamera();

  void Play();
  void Stop();
  // Call it once a frame. Returns whether the camera has delivered a new image.
  bool Update();

  bool isPlaying() const { return m_IsPlaying; }
  bool IsReady() const { return m_IsPlaying && Width() > 100 && Height() > 100; }
  int Width() const { return m_Camera ? m_Frame.Image.width() : -1; }
  int Height() const { return m_Camera ? m_Frame.Image.height() : -1; }
  bool GetVideoVerticallyMirrored() const { return m_Frame.IsVerticallyMirrored; }
  int GetVideoRotationAngle() const { return m_Frame.RotationAngle; }

  QImage const& GetPixels32() const { return m_Frame.Image; }
  // The image without RemovePixel; null until the camera is ready.
  QImage GetCenterPixels32() const;
  RemovePercentage RemovePixel;

 private:
  Host& m_Host;
  FrameLoop& m_Frames;
  QSize m_Size;
  std::unique_ptr<HostCamera> m_Camera;
  CameraFrame m_Frame;
  bool m_IsPlaying = false;
  int m_PreviousFrameRate = 0;  // of the application
};

}  // namespace Kavrel::Orvo
