#pragma once

#include "configuration/SettingsManager.h"
#include "devices/services/devices/IDevice.h"

namespace Kavrel::Orvo {

// What a program does to a device in one of its slots. OnStart runs at each connection of the device, and when a
// connected device is selected; OnStop when a connected device leaves.
struct DeviceBehaviour {
  std::function<void(IDevice&)> OnStart{}, OnStop{};

  void Start(IDevice& device) const {
    if (OnStart) OnStart(device);
  }
  void Stop(IDevice& device) const {
    if (OnStop) OnStop(device);
  }
};

namespace CommonBehaviours {

// For detectors that carry a laser of their own, and keep its state while they are out of reach.
DeviceBehaviour TurnOnLaser();
DeviceBehaviour TurnOffLaser();
// As TurnOnLaser. Lowers the resolution of displayed values for devices that cannot measure finer.
DeviceBehaviour EnsureHighResolutionOrLowerForOrvoBaxBehaviour(SettingsManager& settings);

}  // namespace CommonBehaviours
}  // namespace Kavrel::Orvo
