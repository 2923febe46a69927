// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include "platform/xml/XmlTable.h"

namespace Kavrel::Orvo::Shaft {

// The XML record of one of two machines.
struct ShaftMachineSO {
  QString Name;
  bool IsSmachine = false;

  QString Type() const { return IsSmachine ? "S" : "M"; }
  void SetType(QString const& value) {
    if (value != "S" && value != "M") throw XmlError("A machine should be either S or M. This one is: " + value);
    IsSmachine = value == "S";
  }
};

inline void DescribeXml(XmlTable<ShaftMachineSO>& xml) {
  xml.Attribute("Name", &ShaftMachineSO::Name);
  xml.Attribute("Type", &ShaftMachineSO::Type, &ShaftMachineSO::SetType);
}

// The XML record of a distance.
struct DistanceSO {
  QString ID;
  double Value = 0;
};

inline void DescribeXml(XmlTable<DistanceSO>& xml) {
  xml.Attribute("ID", &DistanceSO::ID);
  xml.Attribute("Value", &DistanceSO::Value);
}

}  // namespace Kavrel::Orvo::Shaft
