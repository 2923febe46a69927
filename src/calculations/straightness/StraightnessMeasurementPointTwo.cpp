#include "calculations/straightness/StraightnessMeasurementPointTwo.h"

#include <stdexcept>

namespace Kavrel::Orvo {

void StraightnessMeasurementPointTwo::SetRecord6(StraightnessReading reading) {
  ReplaceRecord(m_Record6, std::move(reading));
  ReCalculatePosition();
}

void StraightnessMeasurementPointTwo::SetRecord12(StraightnessReading reading) {
  ReplaceRecord(m_Record12, std::move(reading));
  ReCalculatePosition();
}

void StraightnessMeasurementPointTwo::ReCalculatePosition() {
  if (!HasValues()) return;
  m_LaserX = (m_Record12->ValueX - m_Record6->ValueX) * 0.5;
  m_LaserY = (m_Record12->ValueY - m_Record6->ValueY) * 0.5;
  SetHorizontalRawValue(-m_LaserX);
  SetVerticalRawValue(-m_LaserY);
}

// The movement since the measured reading is added to the laser's position, which itself stays.
void StraightnessMeasurementPointTwo::MoveLive(StraightnessReading const& from, StraightnessReading const& reading,
                                               double sign) {
  if (!HasValues()) return;
  SetHorizontalRawValue(-(m_LaserX + sign * (from->ValueX - reading->ValueX)));
  SetVerticalRawValue(-(m_LaserY + sign * (from->ValueY - reading->ValueY)));
  m_LiveRecord = reading;
  m_LiveMode = MultiPointLiveMode::LiveVertical;
}

void StraightnessMeasurementPointTwo::SetLiveAt6(StraightnessReading const& reading) {
  MoveLive(m_Record6, reading, 1);
}

void StraightnessMeasurementPointTwo::SetLiveAt12(StraightnessReading const& reading) {
  MoveLive(m_Record12, reading, -1);
}

void StraightnessMeasurementPointTwo::SetLiveAt3(StraightnessReading const&) {
  throw std::logic_error("Live compensation in this direction not valid for this measurement point type.");
}

void StraightnessMeasurementPointTwo::SetLiveAt9(StraightnessReading const& reading) { SetLiveAt3(reading); }

StraightnessReading StraightnessMeasurementPointTwo::GetHorizontalLiveRecord() const {
  throw std::logic_error("Horizontal live compensation not available for this measurement point type.");
}

void StraightnessMeasurementPointTwo::ClearLive() {
  ReCalculatePosition();
  m_LiveMode = MultiPointLiveMode::NotLive;
}

void StraightnessMeasurementPointTwo::ClearAll() {
  m_Record6 = m_Record12 = nullptr;
  m_MeasurementRecords.clear();
  m_LaserX = m_LaserY = 0;
  SetHorizontalRawValue(0);
  SetVerticalRawValue(0);
  m_LiveMode = MultiPointLiveMode::NotLive;
}

}  // namespace Kavrel::Orvo
