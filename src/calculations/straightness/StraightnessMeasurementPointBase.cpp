/*
 * Connects a point's raw values with the reference line and tolerance of its row. The raw values
 * belong to the point, whereas the handler decides whether it is a reference point and converts
 * raw values into referenced ones. Tolerance checks build on the referenced values. Setting a raw
 * value raises RawValuesChanged, and setting an offset makes the handler recalculate.
 */
#include "calculations/straightness/StraightnessMeasurementPointBase.h"

#include <QDateTime>
#include <stdexcept>

namespace Kavrel::Orvo {
namespace {

[[noreturn]] void ThrowNoMeasurementObjectException() {
  throw std::logic_error(
      "You must add this measurement point to a StraightnessMeasurementPoints object to use this property.");
}

}  // namespace

StraightnessReferenceHandler& StraightnessMeasurementPointBase::References() const {
  if (!m_References) ThrowNoMeasurementObjectException();
  return *m_References;
}

double StraightnessMeasurementPointBase::VerticalValueReferenced() const {
  // Fetched before the check for values, so a point outside a row throws even when it has nothing
  // measured.
  auto& references = References();
  if (!HasVerticalValues()) return 0;
  // The offset counts only while the point is a reference point, though it stays stored otherwise.
  // A raw value of 1.2 with an offset of 0.3 goes to the handler as 1.5, or as 1.2 once the point
  // is no longer a reference.
  double const offset = IsReferencePoint() ? m_VerticalReferenceOffset : 0;
  return references.GetVerticalReferenceValue(m_Distance, m_VerticalRawValue + offset);
}

double StraightnessMeasurementPointBase::HorizontalValueReferenced() const {
  auto& references = References();
  if (!HasHorizontalValues()) return 0;
  double const offset = IsReferencePoint() ? m_HorizontalReferenceOffset : 0;
  return references.GetHorizontalReferenceValue(m_Distance, m_HorizontalRawValue + offset);
}

// The point keeps no flag of its own; IsReferencePoint asks the handler each time.
void StraightnessMeasurementPointBase::SetIsReferencePoint(bool value) {
  if (value)
    References().SetReferencePoint(*this);
  else
    References().UnsetReferencePoint(*this);
}

double StraightnessMeasurementPointBase::HorizontalReferenceOffset() const {
  // Called only for its exception when the point is in no row.
  References();
  return m_HorizontalReferenceOffset;
}

void StraightnessMeasurementPointBase::SetHorizontalReferenceOffset(double value) {
  // Getting the handler first means that a failed call leaves the offset unchanged. The new offset
  // is stored before the recalculation so that it is already in place then.
  auto& references = References();
  m_HorizontalReferenceOffset = value;
  references.UpdateReferencePointCalculations();
}

double StraightnessMeasurementPointBase::VerticalReferenceOffset() const {
  References();
  return m_VerticalReferenceOffset;
}

void StraightnessMeasurementPointBase::SetVerticalReferenceOffset(double value) {
  auto& references = References();
  m_VerticalReferenceOffset = value;
  references.UpdateReferencePointCalculations();
}

// An axis without values is checked as 0, since that is its referenced value.
ToleranceResult StraightnessMeasurementPointBase::CheckVerticalTolerances() const {
  if (!m_Tolerance) ThrowNoMeasurementObjectException();
  return m_Tolerance->CheckVerticalTolerances(VerticalValueReferenced());
}

ToleranceResult StraightnessMeasurementPointBase::CheckHorizontalTolerances() const {
  if (!m_Tolerance) ThrowNoMeasurementObjectException();
  return m_Tolerance->CheckHorizontalTolerances(HorizontalValueReferenced());
}

// The event fires on every call, even for an equal value. When both axes are set in turn,
// listeners run once between the two and see the new vertical value with the old horizontal one.
void StraightnessMeasurementPointBase::SetVerticalRawValue(double value) {
  m_VerticalRawValue = value;
  RawValuesChanged();
}

void StraightnessMeasurementPointBase::SetHorizontalRawValue(double value) {
  m_HorizontalRawValue = value;
  RawValuesChanged();
}

void StraightnessMeasurementPointBase::StampNow() {
  m_TimeStamp = QDateTime::currentDateTime().toString(u"yyyy-MM-dd HH:mm:ss");
}

// The old record is removed while place still points to it; after the assignment it could no
// longer be found. The comparison is by pointer, not by content. A null reading just empties the
// place, and a new one goes to the end of the list.
void StraightnessMeasurementPointBase::ReplaceRecord(StraightnessReading& place, StraightnessReading reading) {
  std::erase(m_MeasurementRecords, place);
  place = std::move(reading);
  if (place) m_MeasurementRecords.push_back(place);
}

StraightnessMeasurementPointSingle::StraightnessMeasurementPointSingle(double distance, double vertical,
                                                                       double horizontal)
    : StraightnessMeasurementPointBase(distance) {
  // The stamp must be set first, because the record copies it and AddMeasurementRecord then reads
  // it back from the record.
  StampNow();
  StraightnessMeasurementRecord reading;
  reading.ValueX = horizontal;
  reading.ValueY = vertical;
  reading.TimeStamp = m_TimeStamp;
  AddMeasurementRecord(std::make_shared<StraightnessMeasurementRecord>(reading));
}

StraightnessMeasurementPointSingle::StraightnessMeasurementPointSingle(double distance,
                                                                       StraightnessReading const& reading)
    : StraightnessMeasurementPointBase(distance) {
  AddMeasurementRecord(reading);
}

// The reading must not be null. Earlier records stay in the list, while raw values, time stamp and
// angle are overwritten.
void StraightnessMeasurementPointSingle::AddMeasurementRecord(StraightnessReading const& reading) {
  SetVerticalRawValue(reading->ValueY);
  SetHorizontalRawValue(reading->ValueX);
  m_TimeStamp = reading->TimeStamp;
  m_Angle = reading->Angle;
  m_MeasurementRecords.push_back(reading);
}

MultiPointLiveMode LiveModeOf(StraightnessReading const& horizontal, StraightnessReading const& vertical) {
  if (horizontal && vertical) return MultiPointLiveMode::LiveHorizontalVertical;
  if (horizontal) return MultiPointLiveMode::LiveHorizontal;
  return vertical ? MultiPointLiveMode::LiveVertical : MultiPointLiveMode::NotLive;
}

}  // namespace Kavrel::Orvo
