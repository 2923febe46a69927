#pragma once

#include "devices/services/devices/IDevice.h"
#include "devices/services/devices/Readiness.h"

namespace Kavrel::Orvo {

// The text key that says why the device sends no readings; null when it does.
inline char const* ConnectionNotice(IDevice const& device) {
  if (device.State() == DetectorState::PairingRefused) return "LiveDevice_Notice_PairingRefused";
  Readiness const readiness = ReadinessOf(&device);
  return readiness == Readiness::Offline ? "LiveDevice_Notice_Offline" : WaitingMessage(readiness);
}

}  // namespace Kavrel::Orvo
