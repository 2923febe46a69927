#pragma once

#include "devices/bus/messages/Resource.h"
#include "platform/xml/XmlTable.h"

namespace Kavrel::Orvo {

// A property as text, with the type of its value.
struct StoredProperty {
  QString Name;
  PropertyValueType Kind = PropertyValueType::String;
  QString Value;
};

// What the resource manager remembers of a device that was connected once.
struct StoredResource {
  std::int32_t SerialNumber = 0;
  std::int32_t InterfaceId = 0;
  std::int32_t ConnectCount = 0;
  std::vector<StoredProperty> Properties;
};

void DescribeXml(XmlTable<StoredProperty>& xml);
void DescribeXml(XmlTable<StoredResource>& xml);

// Measured values and bytes have no text and are left out.
std::vector<StoredProperty> ToStored(PropertyCollection const& properties);
// Leaves out what cannot be read.
PropertyCollection FromStored(std::vector<StoredProperty> const& properties);

}  // namespace Kavrel::Orvo
