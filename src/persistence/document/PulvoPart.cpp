#include "persistence/document/PulvoPart.h"

namespace Kavrel::Orvo {

PulvoTolerancesSO::PulvoTolerancesSO(PulvoToleranceManager const& manager) : Enabled(manager.Enabled()) {
  UpdateTolerances(manager);
  if (manager.CurrentTable()) TableName = manager.CurrentTable()->Name;
}

void PulvoTolerancesSO::UpdateTolerances(PulvoToleranceManager const& manager) {
  Tolerances.clear();
  if (!manager.CurrentTable()) return;
  for (auto const& [level, row] : manager.CurrentTable()->ToleranceList()) Tolerances.push_back(row);
}

void PulvoPart::RemoveMeasuredData(AttachmentMap&) {
  DetectorValues.clear();
  AsksBeforeReading = false;
  // A side chosen by hand holds for one check: the next drive may be the other way round.
  using enum Orvo::DetectorOrientation;
  if (DetectorOrientation == Left) DetectorOrientation = AutoLeft;
  if (DetectorOrientation == Right) DetectorOrientation = AutoRight;
}

void PulvoPart::Unlock() { AsksBeforeReading = !DetectorValues.empty(); }

void DescribeXml(XmlTable<PulvoDetectorValue>& xml) {
  using Value = PulvoDetectorValue;
  xml.Attribute("SerialNumber", &Value::SerialNumber);
  xml.Attribute("Psd0Y", &Value::Psd0Y).Format("F3");
  xml.Attribute("Psd1Y", &Value::Psd1Y).Format("F3");
  xml.Attribute("Psd2Y", &Value::Psd2Y).Format("F3");
  xml.Attribute("Temperature", &Value::Temperature).Format("F1");
  xml.Attribute("InclinometerXY", &Value::InclinometerXY).Format("F1");
  xml.Attribute("Timestamp", &Value::Timestamp);
}

void DescribeXml(XmlTable<PulvoTolerancesSO>& xml) {
  xml.Attribute("Enabled", &PulvoTolerancesSO::Enabled);
  xml.Items("Tolerance", &PulvoTolerancesSO::Tolerances);
  xml.Attribute("TableName", &PulvoTolerancesSO::TableName);
}

void DescribeXml(XmlTable<PulvoPart>& xml) {
  xml.Attribute("DistanceF1F2", &PulvoPart::DistanceF1F2).Of("Settings");
  xml.List("DetectorValues", &PulvoPart::DetectorValues, "PulvoDetectorValue");
  xml.Attribute("SheaveWidthM", &PulvoPart::SheaveWidthM).Of("Settings");
  xml.Attribute("SheaveWidthS", &PulvoPart::SheaveWidthS).Of("Settings");
  xml.Attribute("DetectorOrientation", &PulvoPart::DetectorOrientation).Of("Settings");
  xml.Attribute("ToleranceLevel", &PulvoPart::ToleranceLevel).Of("Settings");
  xml.Element("ToleranceTable", &PulvoPart::ToleranceTable);
  xml.Attribute("RPM", &PulvoPart::RPM).Of("Settings").Optional();
  xml.Attribute("SheaveDiameterM", &PulvoPart::SheaveDiameterM).Of("Settings").Optional();
  xml.Attribute("SheaveDiameterS", &PulvoPart::SheaveDiameterS).Of("Settings").Optional();
  xml.Attribute("AsksBeforeReading", &PulvoPart::AsksBeforeReading).Of("Settings").Optional();
}

}  // namespace Kavrel::Orvo
