#include "calculations/shaft/OffsetAngleLive.h"

namespace Kavrel::Orvo {

namespace {

OffsetAngleDataPoint FacingLikeMovable(OffsetAngleDataPoint stationary) {
  stationary.X = -stationary.X;
  return stationary;
}

PSDOffset::Detector OffsetOf(OffsetAngleDataPoint const& reading, DetectorPosition const& expected) {
  double const a = reading.Radians();
  return {reading.X - (std::cos(a) * expected.X + std::sin(a) * expected.Y + expected.DrX),
          reading.Y - (std::cos(a) * expected.Y - std::sin(a) * expected.X + expected.Dr)};
}

double Mean(std::span<PSDOffset const> values, PSDOffset::Detector PSDOffset::*detector,
            double PSDOffset::Detector::*component) {
  double sum = 0;
  int count = 0;
  for (PSDOffset const& value : values) {
    double const x = value.*detector.*component;
    if (std::isnan(x)) continue;
    sum += x;
    ++count;
  }
  return count > 0 ? sum / count : 0;
}

// Near 12 or 6 o'clock the Y reading follows the vertical component.
double VerticalComponent(OffsetAngleDataPoint const& reading, DetectorPosition const& before,
                         PSDOffset::Detector const& offset) {
  double const a = reading.Radians();
  return (reading.Y + std::sin(a) * before.X - before.Dr - offset.Y) / std::cos(a);
}

// Near 9 or 3 o'clock the Y reading follows the horizontal component.
double HorizontalComponent(OffsetAngleDataPoint const& reading, DetectorPosition const& before,
                           PSDOffset::Detector const& offset) {
  double const a = reading.Radians();
  return (std::cos(a) * before.Y + before.Dr + offset.Y - reading.Y) / std::sin(a);
}

DetectorPosition BothComponents(OffsetAngleDataPoint const& reading, DetectorPosition const& before,
                                PSDOffset::Detector const& offset) {
  double const a = reading.Radians();
  double const x = reading.X - offset.X - before.DrX;
  double const y = reading.Y - before.Dr - offset.Y;
  return {std::cos(a) * x - std::sin(a) * y, std::cos(a) * y + std::sin(a) * x, before.Dr, before.DrX};
}

}  // namespace

PSDOffset PSDOffset::Of(OffsetAngleDataPair const& pair, OffsetAnglePosition const& expected) {
  return {OffsetOf(FacingLikeMovable(pair.Stationary), expected.Stationary), OffsetOf(pair.Movable, expected.Movable)};
}

PSDOffset PSDOffset::Mean(std::span<PSDOffset const> values) {
  auto const mean = [values](Detector PSDOffset::*detector) -> Detector {
    return {Orvo::Mean(values, detector, &Detector::X), Orvo::Mean(values, detector, &Detector::Y)};
  };
  return {mean(&PSDOffset::Stationary), mean(&PSDOffset::Movable)};
}

OffsetAnglePosition OffsetAngleLive::PositionOf(LiveRecord const& record) const {
  OffsetAnglePosition position;
  UpdateLivePosition(record, position);
  return position;
}

void OffsetAngleLive::SetCurrentLiveRecord(LiveRecord const& record) {
  m_CurrentRecord = record;
  UpdateLivePosition(record, m_CurrentPosition);
}

void OffsetAngleLive::CommitLiveCompensationToHistory() {
  if (m_CurrentRecord) m_History.push_back(*m_CurrentRecord);
  UpdateAllPositions();
}

void OffsetAngleLive::ClearAllAdjustmentData() {
  m_History.clear();
  m_CurrentRecord.reset();
  UpdateAllPositions();
}

void OffsetAngleLive::UpdateAllPositions() {
  m_PreviousPosition = m_CurrentPosition = m_Solution;
  for (LiveRecord const& record : m_History) {
    UpdateLivePosition(record, m_CurrentPosition);
    m_PreviousPosition = m_CurrentPosition;
  }
}

void OffsetAngleLive::UpdateLivePosition(LiveRecord const& record, OffsetAnglePosition& position) const {
  auto const& [time, stationary, movable] = record.MeasurementPairLive;
  OffsetAnglePosition const& before = m_PreviousPosition;
  PSDOffset const& offset = record.PSDOffset;
  switch (record.LiveMethod) {
    case OffsetAngleLiveMethod::VLiveNarrow:
    case OffsetAngleLiveMethod::VLiveWide:
      position.Movable.Y = VerticalComponent(movable, before.Movable, offset.Movable);
      position.Stationary.Y = VerticalComponent(stationary, before.Stationary, offset.Stationary);
      break;
    case OffsetAngleLiveMethod::HLiveNarrow:
    case OffsetAngleLiveMethod::HLiveWide:
      position.Movable.X = HorizontalComponent(movable, before.Movable, offset.Movable);
      position.Stationary.X = HorizontalComponent(stationary, before.Stationary, offset.Stationary);
      break;
    case OffsetAngleLiveMethod::VandHLive:
      if (std::isnan(before.Movable.Dr + before.Stationary.Dr + movable.X + stationary.X)) break;
      position = {BothComponents(FacingLikeMovable(stationary), before.Stationary, offset.Stationary),
                  BothComponents(movable, before.Movable, offset.Movable)};
      break;
    case OffsetAngleLiveMethod::OffsetAndAngleTrivialLive:
    case OffsetAngleLiveMethod::VerticalShim:
      position.Movable.X = movable.X;
      position.Movable.Y = movable.Y;
      // A reading is negated, because the stationary detector faces the other way. A shim is already given as
      // positions.
      position.Stationary.X = record.LiveMethod == OffsetAngleLiveMethod::VerticalShim ? stationary.X : -stationary.X;
      position.Stationary.Y = stationary.Y;
      break;
    case OffsetAngleLiveMethod::None:
      break;
  }
}

}  // namespace Kavrel::Orvo
