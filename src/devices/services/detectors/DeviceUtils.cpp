#include "devices/services/detectors/DeviceUtils.h"

#include "devices/bus/messages/PropertyNames.h"
#include "devices/services/detectors/DeviceModel.h"
#include "devices/services/detectors/PsdDetectorModel.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo::DeviceUtils {
namespace {

QString ResourcePropertiesString(Resource const& resource) {
  QStringList properties;
  for (auto const& [name, value] : resource.Properties) properties << name + u':' + value.ToString();
  return Format(u"{0}:[{1}]", resource.SerialNumber, properties.join(", "));
}

std::unique_ptr<Detector> Create(Resource const& resource, IMessageProxy& proxy,
                                 UnitAndResolutionHandler const& units) {
  auto const serialNumber = resource.SerialNumber;
  auto const type = resource.UnitType();
  auto const protocol = resource.Properties.ValueOr(Property::Protocol, ProtocolHint::Raw).UnboxProtocolHint();
  if (type == UnitType::Laser || type == UnitType::Level || protocol == ProtocolHint::Dudoror) {
    return std::make_unique<DeviceModel>(serialNumber, type, proxy, units);
  }
  switch (type) {
    case UnitType::S:
    case UnitType::M:
    case UnitType::D:
      return std::make_unique<PsdDetectorModel>(serialNumber, type, resource.LaserType(), proxy);
    case UnitType::Pulvo:
      return std::make_unique<PulvoDetectorModel>(serialNumber);
    case UnitType::Vib:
      return std::make_unique<VibDetectorModel>(serialNumber);
    default:
      Log::Info("DetectorUtils", u"GenericDetectorModel used for {0}", serialNumber);
      return std::make_unique<Detector>(serialNumber, type);
  }
}

}  // namespace

std::unique_ptr<Detector> CreateDevice(Resource const& resource, IMessageProxy& proxy,
                                       UnitAndResolutionHandler const& units) {
  try {
    if (!resource.Properties.Contains(Property::Type)) throw std::invalid_argument("A unit without a type");
    auto device = Create(resource, proxy, units);
    device->UpdateProperties(resource.Properties);
    device->ConfigureFunctions();
    return device;
  } catch (std::exception const& exception) {
    Log::Error("DetectorUtils", u"Cannot create detector for resource:\n{0}", ResourcePropertiesString(resource));
    Log::Exception("DetectorUtils", exception);
    return nullptr;
  }
}

}  // namespace Kavrel::Orvo::DeviceUtils
