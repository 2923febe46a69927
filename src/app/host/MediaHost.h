#pragma once

#include "devices/bluez/LinuxRadioHost.h"

namespace Kavrel::Orvo {

// The order in which cameras are taken, by their names: photos show machines, not the user. 0 is first.
int CameraRank(QString const& name);

// The Linux host with what needs Qt Multimedia: the live camera. It has no picture picker of its own: those of desktops
// are too small for gloves.
class MediaHost : public LinuxRadioHost {
 public:
  using LinuxRadioHost::LinuxRadioHost;

  std::vector<CameraDescription> Cameras() const override;
  std::unique_ptr<HostCamera> OpenCamera(QString const& name) override;
};

}  // namespace Kavrel::Orvo
