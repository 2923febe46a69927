#include "devices/services/devices/DeviceBehaviour.h"

#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/services/functions/Laser.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo::CommonBehaviours {

DeviceBehaviour TurnOffLaser() {
  return {.OnStart =
              [](IDevice& device) {
                if (auto* const laser = device.Function<Laser>()) laser->Off();
              },
          .OnStop =
              [](IDevice& device) {
                if (auto* const laser = device.Function<Laser>()) laser->On();
              }};
}

DeviceBehaviour EnsureHighResolutionOrLowerForOrvoBaxBehaviour(SettingsManager& settings) {
  return {.OnStart = [&settings](IDevice& device) {
    auto const model = device.DeviceModel();
    if (model != DetectorTypes::OrvoBax_LM_M_18 && model != DetectorTypes::OrvoBax_LM_S_18) return;
    Log::Debug("CommonBehaviours", u"Connected an OrvoBax device");
    settings.EnsureMaxResolution(PredefinedResolutions::High);
  }};
}

}  // namespace Kavrel::Orvo::CommonBehaviours
