#pragma once

#include <QStringList>

#include "devices/bus/messages/PropertyMap.h"
#include "platform/xml/XmlTable.h"

namespace Kavrel::Orvo {

// A measuring device as measurements and settings store it.
struct DetectorInfo {
  std::int32_t SerialNumber = 0;
  std::int32_t EMTY = 0;  // the device's type code, a DetectorTypes
  // Fixed facts, such as "unit.name".
  PropertyCollection StaticProperties{};
  // The names of the live values that are recorded of it.
  QStringList DynamicProperties{};
  // The slot that the device had in the program.
  QString SlotName{};

  UnitType Type() const;
  QString UnitName() const;
  bool IsTest() const;
  bool IsDemo() const;
  bool IsExCertified() const;
  // Whether it reads a laser point on two axes, not a line.
  bool IsPoint() const;

  friend bool operator==(DetectorInfo const& left, DetectorInfo const& right) {
    return left.SerialNumber == right.SerialNumber && left.EMTY == right.EMTY && left.SlotName == right.SlotName;
  }
};
void DescribeXml(XmlTable<DetectorInfo>& xml);

}  // namespace Kavrel::Orvo
