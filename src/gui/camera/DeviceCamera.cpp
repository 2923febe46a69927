#include "gui/camera/DeviceCamera.h"

#include "foundation/Log.h"
#include "platform/FrameLoop.h"
#include "platform/Host.h"

namespace Kavrel::Orvo {

DeviceCamera::DeviceCamera(Host& host, FrameLoop& frames, CameraMode mode, QSize const& size)
    : m_Host(host), m_Frames(frames), m_Size(size) {
  if (auto const name = GetDeviceName(host, mode)) m_Camera = host.OpenCamera(*name);
  if (!m_Camera) Log::Warn(MODULE, u"current device have no device camera !");
}

std::optional<QString> DeviceCamera::GetDeviceName(Host const& host, CameraMode mode) {
  for (CameraDescription const& camera : host.Cameras()) {
    if (mode != CameraMode::Front || camera.IsFrontFacing) return camera.Name;
  }
  return std::nullopt;
}

void DeviceCamera::ActiveFrontCamera() {
  if (!m_Camera) return;
  auto const name = GetDeviceName(m_Host, CameraMode::Front);
  if (!name) return Log::Info(MODULE, u"current device have no front camera !");
  Stop();
  m_Frame = {};
  m_Camera = m_Host.OpenCamera(*name);
}

void DeviceCamera::Play() {
  if (!m_Camera || std::exchange(m_IsPlaying, true)) return;
  m_PreviousFrameRate = m_Frames.TargetFrameRate();
  m_Frames.SetTargetFrameRate(FramesPerSecond);
  m_Camera->Play(m_Size, FramesPerSecond);
}

void DeviceCamera::Stop() {
  if (!std::exchange(m_IsPlaying, false)) return;
  m_Frames.SetTargetFrameRate(m_PreviousFrameRate);
  m_Camera->Stop();
}

bool DeviceCamera::Update() {
  auto frame = m_IsPlaying ? m_Camera->TakeFrame() : std::nullopt;
  if (frame) m_Frame = std::move(*frame);
  return frame.has_value();
}

QImage DeviceCamera::GetCenterPixels32() const {
  if (!IsReady()) return {};
  // The first column or row of the block, and their number.
  auto const span = [](float before, float after, int whole) {
    if (before + after > 1) return std::pair(0, whole);
    auto const length = static_cast<float>(whole);
    return std::pair(static_cast<int>(before * length), static_cast<int>((1 - before - after) * length));
  };
  auto const [x, width] = span(RemovePixel.lh, RemovePixel.rh, Width());
  auto const [y, height] = span(RemovePixel.tv, RemovePixel.bv, Height());
  return m_Frame.Image.copy(x, y, width, height);
}

}  // namespace Kavrel::Orvo
