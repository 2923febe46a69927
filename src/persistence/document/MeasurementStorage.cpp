#include "persistence/document/MeasurementStorage.h"

namespace Kavrel::Orvo {
namespace {

using Time = std::optional<QDateTime>;

QString TimestampText(MeasurementStorage const& measurement) {
  Time const& time = measurement.Timestamp;
  return time ? XmlText::Write(*time, u"o") : MeasurementStorage::NoValueString;
}

void SetTimestampText(MeasurementStorage& measurement, QString const& text) {
  measurement.Timestamp = text == MeasurementStorage::NoValueString ? Time() : XmlText::Read<Time>(text);
}

}  // namespace

void DescribeXml(XmlTable<MeasurementStorage>& xml) {
  using Storage = MeasurementStorage;
  xml.List("MachineParts", &Storage::MachineParts, "MachinePart");
  xml.Attribute("Name", &Storage::Name);
  // The same time twice, since the first versions know only the first form. If a file has both, the second one is used.
  xml.Attribute("Timestamp", TimestampText, SetTimestampText);
  xml.Attribute("TimestampDateTime", &Storage::Timestamp).Optional();
  xml.Attribute("Type", &Storage::Type);
  xml.Attribute("VersionID", &Storage::VersionID).Optional();
  xml.Attribute("OperatorName", &Storage::OperatorName).Optional();
  xml.Attribute("CompanyName", &Storage::CompanyName).Optional();
  xml.Map("Externals", &Storage::Externals, "Reference", "LocalPath", "FullPath");
  xml.List("Media", &Storage::MediaRefs, "Media");
  xml.Element("Notes", &Storage::Notes).Optional();
  xml.List("Report", &Storage::ReportRefs, "Report").Optional();
  xml.Attribute("HidePhotos", &Storage::HidePhotos).Of("Report").Optional();
  xml.Attribute("ReportLayout", &Storage::ReportLayout).Optional();
  xml.Attribute("MeasurementId", &Storage::MeasurementId).Optional();
  xml.Attribute("SimulatedUnits", &Storage::SimulatedUnits).Optional();
  xml.Attribute("ActivePoint", &Storage::ActivePoint).Optional();
}

}  // namespace Kavrel::Orvo
