#include "devices/services/resources/StoredResource.h"

#include "foundation/Log.h"

namespace Kavrel::Orvo {
namespace {

// Reads the text as the kind of value with that index.
template <std::size_t... Kinds>
std::optional<PropertyValue> Parse(StoredProperty const& property, std::index_sequence<Kinds...>) {
  std::optional<PropertyValue> value;
  auto const parse = [&]<std::size_t Kind>() {
    using T = std::variant_alternative_t<Kind, PropertyValue::Kinds>;
    if constexpr (XmlSimpleValue<T>) {
      if (static_cast<std::size_t>(property.Kind) == Kind + 1) value = XmlText::Read<T>(property.Value);
    }
  };
  (parse.template operator()<Kinds>(), ...);
  return value;
}

}  // namespace

void DescribeXml(XmlTable<StoredProperty>& xml) {
  xml.Attribute("Name", &StoredProperty::Name);
  xml.Attribute("Kind", &StoredProperty::Kind);
  xml.Element("Value", &StoredProperty::Value);
}

void DescribeXml(XmlTable<StoredResource>& xml) {
  xml.Attribute("SerialNumber", &StoredResource::SerialNumber);
  xml.Attribute("InterfaceId", &StoredResource::InterfaceId);
  xml.Attribute("ConnectCount", &StoredResource::ConnectCount);
  xml.List("Properties", &StoredResource::Properties, "Property");
}

std::vector<StoredProperty> ToStored(PropertyCollection const& properties) {
  std::vector<StoredProperty> stored;
  for (auto const& property : properties) {
    std::visit(
        [&]<class T>(T const& held) {
          if constexpr (XmlSimpleValue<T>)
            stored.push_back({property.first, property.second.Type(), XmlText::Write(held)});
        },
        property.second.Value());
  }
  return stored;
}

PropertyCollection FromStored(std::vector<StoredProperty> const& stored) {
  PropertyCollection properties;
  for (auto const& property : stored) {
    try {
      auto const value = Parse(property, std::make_index_sequence<std::variant_size_v<PropertyValue::Kinds>>());
      if (value) properties.Set(property.Name, *value);
    } catch (XmlError const& error) {
      Log::Warn("ResourceMgr", u"Skipping the stored property {0}: {1}", property.Name, error.what());
    }
  }
  return properties;
}

}  // namespace Kavrel::Orvo
