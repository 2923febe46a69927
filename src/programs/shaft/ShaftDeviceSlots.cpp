#include "programs/shaft/ShaftDeviceSlots.h"

#include "programs/framework/ApplicationServices.h"

namespace Kavrel::Orvo::Shaft {

std::vector<DeviceSpecification> ShaftDeviceSlots(ShaftAppMode mode, int machineCount,
                                                  ApplicationServices const& services) {
  using enum DetectorTypes;
  DeviceSpecification m{"M", {}, services.IsTestDevicesEnabled, CommonBehaviours::TurnOnLaser()};
  DeviceSpecification s{"S", {}, services.IsTestDevicesEnabled, CommonBehaviours::TurnOnLaser()};
  auto const accept = [&](DetectorTypes movable, DetectorTypes stationary) {
    m.DetectorTypes.push_back(movable);
    s.DetectorTypes.push_back(stationary);
  };
  bool const isTrain = mode == ShaftAppMode::Train;
  if (mode == ShaftAppMode::Horizontal) {
    accept(OrvoBax_LM_M_18, OrvoBax_LM_S_18);
    m.Behaviour = s.Behaviour = CommonBehaviours::EnsureHighResolutionOrLowerForOrvoBaxBehaviour(services.Settings);
  }
  if (mode == ShaftAppMode::Horizontal || mode == ShaftAppMode::Vertical) accept(OrvoCuv_LM_M_28, OrvoCuv_LM_S_28);
  accept(OrvoGar_M, OrvoGar_S);
  if (!isTrain || machineCount <= 3) accept(OrvoFex_M, OrvoFex_S);
  accept(OrvoHol_M, OrvoHol_S);
  return {m, s};
}

}  // namespace Kavrel::Orvo::Shaft
