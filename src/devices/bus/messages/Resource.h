#pragma once

#include "devices/bus/messages/PropertyMap.h"

namespace Kavrel::Orvo {

// A measuring device as the bus knows it.
struct Resource {
  std::int32_t SerialNumber = 0;
  PropertyCollection Properties;

  PropertyValue const* TryGetValue(QString const& name) const { return Properties.Get(name); }

  // Unknown when the property is missing; a device without a type is logged as an error.
  Orvo::UnitType UnitType() const;
  Orvo::LaserType LaserType() const;
  // The texts of the same properties; empty when the property is missing.
  QString UnitTypeName() const;
  QString LaserTypeName() const;
  bool IsDemo() const;
  bool IsTest() const;

  QString ToString() const { return QString::number(SerialNumber); }

  friend bool operator==(Resource const& left, Resource const& right) = default;
};

}  // namespace Kavrel::Orvo
