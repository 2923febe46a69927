#include "devices/services/devices/DeviceSnapshot.h"

#include "devices/bus/messages/PropertyNames.h"
#include "devices/services/functions/Psd.h"

namespace Kavrel::Orvo {
namespace {

// The live values that are recorded of a device.
QStringList DynamicProperties(UnitType type) {
  using namespace Property;
  switch (type) {
    case UnitType::S:
    case UnitType::M:
    case UnitType::D:
      return {BatteryPercentage, IncXY, Psd0X, Psd0Y, OffsetPsd0H, OffsetPsd0V};
    case UnitType::Laser:
      return {BatteryPercentage, TiltX, TiltY, TiltZ, IncXY, IncZX, IncZY};
    case UnitType::Level:
      return {BatteryPercentage, IncZX, IncZY, TiltX};
    default:
      throw std::logic_error("Support for UnitType " + EnumName(type).toStdString() + " not implemented.");
  }
}

}  // namespace

DetectorInfo DeviceSnapshot::CreateDeviceInfo(QString const& slotName) const {
  DetectorInfo info{.SerialNumber = m_Device.SerialNumber(),
                    .EMTY = static_cast<std::int32_t>(m_Device.DeviceModel()),
                    .StaticProperties = {{Property::Type, m_Device.Type()},
                                         {Property::UnitName, m_Device.UnitName()},
                                         {Property::IsDemoDetector, m_Device.IsDemo()},
                                         {Property::IsTestDetector, m_Device.IsTest()}},
                    .DynamicProperties = DynamicProperties(m_Device.Type()),
                    .SlotName = slotName};
  if (auto const* const psd = m_Device.Function<Psd>()) {
    info.StaticProperties.Set(Property::PsdType, EnumName(psd->PsdType()));
    info.StaticProperties.Set(Property::PsdFixtureOffset, psd->PsdFixtureOffset());
  }
  return info;
}

}  // namespace Kavrel::Orvo
