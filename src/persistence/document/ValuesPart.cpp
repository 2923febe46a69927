#include "persistence/document/ValuesPart.h"

namespace Kavrel::Orvo {

std::shared_ptr<ValuesPart> ValuesPart::CreateNew() {
  auto part = std::make_shared<ValuesPart>();
  part->NumberOfSlots = 2;
  return part;
}

void DescribeXml(XmlTable<LaserCalibration>& xml) {
  xml.Attribute("SerialNumber", &LaserCalibration::SerialNumber).Optional();
  xml.Attribute("Timestamp", &LaserCalibration::Timestamp).Optional();
  xml.Attribute("X", &LaserCalibration::X).Optional();
  xml.Attribute("Y", &LaserCalibration::Y).Optional();
  xml.Attribute("Z", &LaserCalibration::Z).Optional();
}

void DescribeXml(XmlTable<ValuesPart>& xml) {
  xml.List("Detectors", &ValuesPart::Detectors, "DetectorInfo");
  xml.List("LaserCalibrations", &ValuesPart::LaserCalibrations, "LaserCalibration").Optional();
  xml.Attribute("DataStorage", &ValuesPart::DataStorage);
  xml.Map("Comments", &ValuesPart::Comments, "Comment", "Index", "Text").Optional();
  xml.List("Deleted", &ValuesPart::Deleted, "Index").Optional();
  xml.Element("NumberOfSlots", &ValuesPart::NumberOfSlots).Optional();
  xml.Map("OffsetX", &ValuesPart::OffsetX, "Offset", "Serial", "Value").Optional();
  xml.Map("OffsetY", &ValuesPart::OffsetY, "Offset", "Serial", "Value").Optional();
  xml.Attribute("AutoRecordUsed", &ValuesPart::AutoRecordUsed).Optional();
  xml.Element("ShakeWarningEnabled", &ValuesPart::ShakeWarningEnabled).Optional();
  xml.Element("TempWarningEnabled", &ValuesPart::TempWarningEnabled).Optional();
  xml.Element("LaserFilterLevel", &ValuesPart::FilterLevel).Optional();
  xml.Element("DeviceView", &ValuesPart::DeviceView).Optional();
}

}  // namespace Kavrel::Orvo
