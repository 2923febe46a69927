/*
 * Computes each axis from two opposite readings and follows movements from a single live one.
 * Measured records define the base position, and a live reading shifts the raw value away from it
 * without altering the records. Clearing the live readings restores the base.
 */
#include "calculations/straightness/StraightnessMeasurementPointFour.h"

namespace Kavrel::Orvo {

void StraightnessMeasurementPointFour::SetRecord(StraightnessReading& place, StraightnessReading reading) {
  ReplaceRecord(place, std::move(reading));
  ReCalculateHorizontalPosition();
  ReCalculateVerticalPosition();
}

// Half the difference cancels whatever both readings share. With 3 at 9 o'clock and 1 at 3 o'clock
// the position is 1.
void StraightnessMeasurementPointFour::ReCalculateHorizontalPosition() {
  SetHorizontalRawValue(HasHorizontalValues() ? (m_Record9->ValueY - m_Record3->ValueY) * 0.5 : 0);
}

void StraightnessMeasurementPointFour::ReCalculateVerticalPosition() {
  SetVerticalRawValue(HasVerticalValues() ? (m_Record6->ValueY - m_Record12->ValueY) * 0.5 : 0);
}

MultiPointLiveMode StraightnessMeasurementPointFour::LiveMode() const {
  return LiveModeOf(m_LiveHorizontal, m_LiveVertical);
}

void StraightnessMeasurementPointFour::MoveHorizontal(StraightnessReading const& from,
                                                      StraightnessReading const& reading, double sign) {
  if (!HasHorizontalValues()) return;
  // Starting from the measured position keeps successive live readings from adding up. One side
  // sees the full movement, so it is not halved: from position 1, a drop from 1 to 0.5 at 3
  // o'clock gives 1.5.
  ReCalculateHorizontalPosition();
  SetHorizontalRawValue(HorizontalRawValue() + sign * (from->ValueY - reading->ValueY));
  m_LiveHorizontal = reading;
}

void StraightnessMeasurementPointFour::MoveVertical(StraightnessReading const& from, StraightnessReading const& reading,
                                                    double sign) {
  if (!HasVerticalValues()) return;
  ReCalculateVerticalPosition();
  SetVerticalRawValue(VerticalRawValue() + sign * (from->ValueY - reading->ValueY));
  m_LiveVertical = reading;
}

void StraightnessMeasurementPointFour::ClearLive() {
  m_LiveHorizontal = m_LiveVertical = nullptr;
  ReCalculateHorizontalPosition();
  ReCalculateVerticalPosition();
}

void StraightnessMeasurementPointFour::ClearAll() {
  // The records must go first, so that the recalculation in ClearLive sets both axes to 0.
  m_Record3 = m_Record6 = m_Record9 = m_Record12 = nullptr;
  m_MeasurementRecords.clear();
  ClearLive();
}

}  // namespace Kavrel::Orvo
