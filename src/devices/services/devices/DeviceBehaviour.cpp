#include "devices/services/devices/DeviceBehaviour.h"

#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/services/detectors/PsdDetectorModel.h"
#include "devices/services/functions/Laser.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo::CommonBehaviours {
namespace {

// Also ends the mode in which another program has left a detector.
void SetUp(IDevice& device, bool isLaserOn) {
  if (auto* const detector = dynamic_cast<PsdDetectorModel*>(&device)) return detector->SetUp(isLaserOn);
  auto* const laser = device.Type() != UnitType::Laser ? device.Function<Laser>() : nullptr;
  if (laser) isLaserOn ? laser->On() : laser->Off();
}

}  // namespace

DeviceBehaviour TurnOnLaser() {
  return {.OnStart = [](IDevice& device) { SetUp(device, true); }};
}

DeviceBehaviour TurnOffLaser() {
  return {.OnStart = [](IDevice& device) { SetUp(device, false); },
          .OnStop = [](IDevice& device) { SetUp(device, true); }};
}

DeviceBehaviour EnsureHighResolutionOrLowerForOrvoBaxBehaviour(SettingsManager& settings) {
  return {.OnStart = [&settings](IDevice& device) {
    SetUp(device, true);
    auto const model = device.DeviceModel();
    if (model != DetectorTypes::OrvoBax_LM_M_18 && model != DetectorTypes::OrvoBax_LM_S_18) return;
    Log::Debug("CommonBehaviours", u"Connected an OrvoBax device");
    settings.EnsureMaxResolution(PredefinedResolutions::High);
  }};
}

}  // namespace Kavrel::Orvo::CommonBehaviours
