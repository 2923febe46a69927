#include "devices/bus/messages/Resource.h"

#include "devices/bus/messages/PropertyNames.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo {
namespace {

QString TextOf(PropertyValue const* value) { return value ? value->ToString() : QString(); }
bool IsSet(PropertyValue const* value) { return value && *value == PropertyValue(true); }

}  // namespace

UnitType Resource::UnitType() const {
  if (auto const* type = TryGetValue(Property::Type)) return type->UnboxUnitType();
  Log::Error("Message", u"type is not present in Properties!");
  return Orvo::UnitType::Unknown;
}

LaserType Resource::LaserType() const {
  auto const* type = TryGetValue(Property::LaserType);
  return type ? type->UnboxLaserType() : Orvo::LaserType::Unknown;
}

QString Resource::UnitTypeName() const { return TextOf(TryGetValue(Property::Type)); }
QString Resource::LaserTypeName() const { return TextOf(TryGetValue(Property::LaserType)); }
bool Resource::IsDemo() const { return IsSet(TryGetValue(Property::IsDemoDetector)); }
bool Resource::IsTest() const { return IsSet(TryGetValue(Property::IsTestDetector)); }

}  // namespace Kavrel::Orvo
