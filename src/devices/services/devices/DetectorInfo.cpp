#include "devices/services/devices/DetectorInfo.h"

#include "devices/bus/messages/PropertyNames.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo {
namespace {

bool ReadBool(QString const& text) { return XmlText::Read<bool>(text.toLower()); }

LaserType ReadLaserType(QString const& text) {
  return text == u"Point" ? LaserType::PointDualAxis : PropertyValue(text).UnboxLaserType();
}

PropertyValue ReadProperty(QString const& name, QString const& text) {
  if (name == Property::Type) return PropertyValue(text).UnboxUnitType();
  if (name == Property::LaserType) return ReadLaserType(text);
  if (name == Property::UnitName || name == Property::PsdType) return text;
  if (name == Property::IsDemoDetector || name == Property::IsTestDetector) return ReadBool(text);
  return XmlText::Read<double>(text);
}

bool IsStored(QString const& name) {
  return QStringList{Property::Type,       Property::UnitName,  Property::IsDemoDetector,   Property::IsTestDetector,
                     Property::PsdType,    Property::LaserType, Property::PsdFixtureOffset, Property::OffsetPsd0H,
                     Property::OffsetPsd0V}
      .contains(name);
}

void WriteBag(PropertyCollection const& properties, XmlElement& to) {
  for (auto const& [name, value] : properties) {
    auto const* const number = std::get_if<double>(&value.Value());
    XmlElement& element = to.Append("Property");
    element.Attributes.emplace_back("Name", name);
    element.Text = number ? XmlText::Write(*number) : value.ToString();
  }
}

// A damaged bag keeps the entries before the damage; it never makes the measurement invalid.
PropertyCollection ReadBag(XmlElement const& from) {
  PropertyCollection properties;
  try {
    for (auto const& element : from.Children) {
      for (auto const& attribute : element.Attributes) {
        QString const& name = attribute.second;
        if (IsStored(name))
          properties.Set(name, ReadProperty(name, element.Text));
        else
          Log::Error("CustomStaticPropertiesSerializer", u"Unsupported key: {0} with value: {1}", name, element.Text);
      }
    }
  } catch (std::exception const& exception) {
    Log::Exception("CustomStaticPropertiesSerializer", exception);
  }
  return properties;
}

}  // namespace

UnitType DetectorInfo::Type() const {
  return StaticProperties.ValueOr(Property::Type, UnitType::Unknown).UnboxUnitType();
}
QString DetectorInfo::UnitName() const { return StaticProperties.ValueOr(Property::UnitName, "").UnboxString(); }
bool DetectorInfo::IsTest() const { return StaticProperties.ValueOr(Property::IsTestDetector, false).UnboxBool(); }
bool DetectorInfo::IsDemo() const { return StaticProperties.ValueOr(Property::IsDemoDetector, false).UnboxBool(); }
bool DetectorInfo::IsExCertified() const { return StaticProperties.ValueOr(Property::ExCertified, false).UnboxBool(); }

bool DetectorInfo::IsPoint() const {
  auto const* laser = StaticProperties.Get(Property::LaserType);
  if (!laser) laser = StaticProperties.Get(Property::PsdType);
  if (!laser) Log::Warn("DetectorInfo", u"no laser type for detector {0}", SerialNumber);
  return laser && laser->ToString() == PropertyValue(LaserType::PointDualAxis).ToString();
}

void DescribeXml(XmlTable<DetectorInfo>& xml) {
  xml.Attribute("SerialNumber", &DetectorInfo::SerialNumber);
  xml.Attribute("EMTY", &DetectorInfo::EMTY).Optional();
  xml.Custom("StaticProperties", &DetectorInfo::StaticProperties, WriteBag, ReadBag);
  xml.Joined("DynamicProperties", &DetectorInfo::DynamicProperties, ", ");
  xml.Attribute("SlotName", &DetectorInfo::SlotName).Optional();
}

}  // namespace Kavrel::Orvo
