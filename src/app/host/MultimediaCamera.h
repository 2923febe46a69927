#pragma once

#include <QCamera>
#include <QMediaCaptureSession>
#include <QVideoFrame>
#include <QVideoSink>
#include <functional>

#include "platform/HostCamera.h"

namespace Kavrel::Orvo {

// A camera of Qt Multimedia. Only the frames that are taken are converted to images.
class MultimediaCamera : public HostCamera {
 public:
  MultimediaCamera(QCameraDevice const& device, std::function<void(QString const& text)> const& failed);

  void Play(QSize const& size, int framesPerSecond) override;
  void Stop() override;
  std::optional<CameraFrame> TakeFrame() override;

 private:
  QVideoFrame m_Newest;
  QCamera m_Camera;
  QVideoSink m_Sink;
  QMediaCaptureSession m_Session;
};

}  // namespace Kavrel::Orvo
