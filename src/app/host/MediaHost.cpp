#include "app/host/MediaHost.h"

#include <QMediaDevices>

#include "app/host/MultimediaCamera.h"

namespace Kavrel::Orvo {

std::vector<CameraDescription> MediaHost::Cameras() const {
  std::vector<CameraDescription> cameras;
  for (QCameraDevice const& device : QMediaDevices::videoInputs()) {
    cameras.push_back({QString::fromUtf8(device.id()), device.position() == QCameraDevice::FrontFace});
  }
  return cameras;
}

std::unique_ptr<HostCamera> MediaHost::OpenCamera(QString const& name) {
  for (QCameraDevice const& device : QMediaDevices::videoInputs()) {
    if (device.id() != name.toUtf8()) continue;
    return std::make_unique<MultimediaCamera>(device, [this](QString const& text) { CameraErrorOccurred(text); });
  }
  return nullptr;
}

}  // namespace Kavrel::Orvo
