#include "gui/camera/LiveCameraVM.h"

#include "gui/files/FileServices.h"
#include "platform/FrameLoop.h"
#include "platform/Host.h"

namespace Kavrel::Orvo {

LiveCameraVM::LiveCameraVM(FileServices const& services, QSize const& size)
    : Services(services), Camera(services.Host, services.Frames, DeviceCamera::CameraMode::Rear, size) {}

void LiveCameraVM::OnEnter() {
  if (!Camera.Exists()) return Fail();
  m_LastImageTime = Services.Frames.Time();
  WhileShown(Services.Frames.Frame, [this] { OnFrame(); });
  WhileShown(Services.Host.CameraErrorOccurred, [this](QString const&) { Fail(); });
  Camera.Play();
}

void LiveCameraVM::OnExit() {
  Camera.Stop();
  ViewModelBase::OnExit();
}

void LiveCameraVM::OnFrame() {
  if (!Camera.Update() || !Camera.IsReady()) {
    if (Services.Frames.Time() - m_LastImageTime > SecondsWithoutImage) Fail();
    return;
  }
  m_LastImageTime = Services.Frames.Time();
  SetImageAngle(Camera.GetVideoRotationAngle());
  SetImageScaleY(Camera.GetVideoVerticallyMirrored() ? -1 : 1);
  Webcamera.Show(Camera.GetPixels32());
  SetHasFailed(false);
  SetIsLive(true);
  OnNewImage();
}

void LiveCameraVM::Fail() {
  SetIsLive(false);
  SetHasFailed(true);
}

}  // namespace Kavrel::Orvo
