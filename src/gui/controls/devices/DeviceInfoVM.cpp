#include "gui/controls/devices/DeviceInfoVM.h"

#include "devices/services/devices/DeviceMarketInfo.h"

namespace Kavrel::Orvo {

DeviceInfoVM::DeviceInfoVM(DetectorInfo const& deviceInfo, Lexicon const& lexicon)
    : SerialNumber(deviceInfo.Type() == UnitType::NoDevice || deviceInfo.IsDemo()
                       ? QString()
                       : QString::number(deviceInfo.SerialNumber)),
      SlotName(deviceInfo.SlotName),
      IconName(deviceInfo.Type() == UnitType::NoDevice ? QString()
                                                       : DeviceMarketInfo::GetDeviceIcon(static_cast<DetectorTypes>(deviceInfo.EMTY))),
      DeviceModel(DeviceMarketInfo::GetDeviceProductName(deviceInfo, lexicon)) {}

}  // namespace Kavrel::Orvo
