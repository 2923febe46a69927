#pragma once

#include <QPointer>
#include <QTemporaryDir>

#include "devices/bluez/LinuxRadioHost.h"

namespace Kavrel::Orvo {

// The Linux host with what needs Qt Multimedia or the window: the live camera and the picture picker.
class MediaHost : public LinuxRadioHost {
 public:
  using LinuxRadioHost::LinuxRadioHost;
  ~MediaHost() override;

  std::vector<CameraDescription> Cameras() const override;
  std::unique_ptr<HostCamera> OpenCamera(QString const& name) override;
  // Shows a file dialog. ImagePicked reports a copy of the chosen picture, which the receiver may delete.
  bool PickImage() override;

 private:
  void HandOver(QString const& path);

  QPointer<QObject> m_Picker;
  std::optional<QTemporaryDir> m_Copies;
};

}  // namespace Kavrel::Orvo
