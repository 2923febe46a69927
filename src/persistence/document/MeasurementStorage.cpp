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

QString ClockText(MeasurementStorage const& measurement) { return XmlText::Write(measurement.Timestamp); }

// The first form has given the moment. Together they say which time zone the clock had: if it is not the present one,
// the time keeps its offset.
void SetClockText(MeasurementStorage& measurement, QString const& text) {
  constexpr qint64 MaxOffset = 14 * 3600;
  auto const shown = [](QDateTime const& time) {
    return QDateTime(time.date(), time.time(), Qt::UTC).toSecsSinceEpoch();
  };
  Time const moment = std::exchange(measurement.Timestamp, XmlText::Read<Time>(text));
  Time& clock = measurement.Timestamp;
  if (!moment || !clock || shown(*clock) == shown(*moment)) return;
  qint64 const offset = shown(*clock) - moment->toSecsSinceEpoch();
  if (std::abs(offset) <= MaxOffset) clock->setOffsetFromUtc(static_cast<int>(offset));
}

}  // namespace

void DescribeXml(XmlTable<MeasurementStorage>& xml) {
  using Storage = MeasurementStorage;
  xml.List("MachineParts", &Storage::MachineParts, "MachinePart");
  xml.Attribute("Name", &Storage::Name);
  // The same time twice, since the first versions know only the first form. Only that one has the time zone; the second
  // one says what the clock showed.
  xml.Attribute("Timestamp", TimestampText, SetTimestampText);
  xml.Attribute("TimestampDateTime", ClockText, SetClockText).Optional();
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
