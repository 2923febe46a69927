#include "programs/shaft/ShaftDeviceSlots.h"

#include "devices/bus/catalogue/DetectorDatabase.h"
#include "programs/framework/ApplicationServices.h"

namespace Kavrel::Orvo::Shaft {

std::vector<DeviceSpecification> ShaftDeviceSlots(ShaftAppMode mode, int machineCount,
                                                  ApplicationServices const& services) {
  auto const use = [&] {
    switch (mode) {
      case ShaftAppMode::Horizontal:
        return ForHorizontal;
      case ShaftAppMode::Vertical:
        return ForVertical;
      case ShaftAppMode::Train:
        return machineCount > 3 ? ForLongTrain : ForTrain;
      default:
        return ForCardan;
    }
  }();
  auto const slot = [&](char const* name, UnitType kind) {
    DeviceSpecification specification{name, DetectorDatabase::TypesFor(use, {kind}), services.IsTestDevicesEnabled,
                                      CommonBehaviours::TurnOnLaser()};
    if (mode == ShaftAppMode::Horizontal)
      specification.Behaviour = CommonBehaviours::EnsureHighResolutionOrLowerForOrvoBaxBehaviour(services.Settings);
    return specification;
  };
  return {slot("M", UnitType::M), slot("S", UnitType::S)};
}

}  // namespace Kavrel::Orvo::Shaft
