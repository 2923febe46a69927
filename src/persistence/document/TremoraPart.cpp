#include "persistence/document/TremoraPart.h"

namespace Kavrel::Orvo {

void TremoraPart::RemoveMeasuredData(AttachmentMap& attachments) {
  std::erase_if(attachments, [](auto const& file) { return file.first.startsWith("/tremora/"); });
  Detectors.clear();
  GraphIntervalStartIndex = -1;
  GraphIntervalEndIndex = -1;
  StartTemperature = StopTemperature = NAN;
  IsStartTemperatureNew = false;
  MeasurementStartDate.reset();
  MeasurementStopDate.reset();
}

void DescribeXml(XmlTable<TremoraCoupling>& xml) {
  xml.Attribute("SM", &TremoraCoupling::SM);
  xml.Attribute("SC", &TremoraCoupling::SC);
}

void DescribeXml(XmlTable<TremoraPart>& xml) {
  xml.List("Detectors", &TremoraPart::Detectors, "DetectorInfo");
  xml.Attribute("DataStorage", &TremoraPart::DataStorage);
  xml.Element("Coupling", &TremoraPart::Coupling);
  xml.Attribute("StartTemperature", &TremoraPart::StartTemperature);
  xml.Attribute("StopTemperature", &TremoraPart::StopTemperature);
  xml.Attribute("MachineCondition", &TremoraPart::MachineCondition);
  xml.Attribute("MeasurementStartDate", &TremoraPart::MeasurementStartDate);
  xml.Attribute("MeasurementStopDate", &TremoraPart::MeasurementStopDate);
  xml.Attribute("GraphIntervalStartIndex", &TremoraPart::GraphIntervalStartIndex);
  xml.Attribute("GraphIntervalEndIndex", &TremoraPart::GraphIntervalEndIndex);
  xml.Attribute("WantedSampleInterval", &TremoraPart::WantedSampleInterval).Optional();
  xml.Attribute("UsedSampleInterval", &TremoraPart::UsedSampleInterval).Optional();
  xml.Attribute("AreValuesCopied", &TremoraPart::AreValuesCopied).Optional();
  xml.Attribute("IsStartTemperatureNew", &TremoraPart::IsStartTemperatureNew).Optional();
}

void DescribeXml(XmlTable<CalibrationPart>& xml) {
  xml.List("Detectors", &CalibrationPart::Detectors, "DetectorInfo");
  xml.Attribute("DataStorage", &CalibrationPart::DataStorage);
}

}  // namespace Kavrel::Orvo
