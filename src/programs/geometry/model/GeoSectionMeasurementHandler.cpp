#include "programs/geometry/model/GeoSectionMeasurementHandler.h"

namespace Kavrel::Orvo::GeoBase {

void GeoSectionMeasurementHandler::OnDetectorUpdated(PsdDetectorModel* m) {
  m_M = m;
  switch (m_Fsm.Current()) {
    case States::Obstacles:
    case States::Idle:
      return m_Fsm.Fire(CheckObstacles() ? Events::Idle : Events::Obstacles);
    case States::BorderWarning:
      if (!CheckObstacles()) m_Fsm.Fire(Events::BorderWarningDeclined);
      return;
    case States::Acquiring:
      return Acquire();
    default:
      return;
  }
}

void GeoSectionMeasurementHandler::RemeasurePoint(int section, int point) {
  m_Requested = {section, point};
  m_Fsm.Fire(Events::RemeasurePoint);
}

bool GeoSectionMeasurementHandler::DifferentDetectorChoosen() const {
  return m_Current.Point > 0 && IsMeasured({m_Current.Section, 0}) && IsBoundToAnotherDetector();
}

bool GeoSectionMeasurementHandler::IsBoundToAnotherDetector() const {
  std::int32_t const bound = Section(m_Current.Section).SerialNumber;
  return m_M && bound != 0 && bound != m_M->SerialNumber();
}

bool GeoSectionMeasurementHandler::HasOtherBeam() const {
  std::int32_t const bound = Section(m_Current.Section).LaserSerialNumber;
  return m_Laser != 0 && bound != 0 && bound != m_Laser;
}

// Each detector has its own height above its base, and each laser its own beam.
bool GeoSectionMeasurementHandler::WouldMixValues() const {
  auto const& points = Section(m_Current.Section).Points;
  auto const others = std::ranges::count_if(points, &GeoMeasurementPoint::IsMeasured) - IsMeasured(m_Current);
  return others > 0 && (IsBoundToAnotherDetector() || HasOtherBeam());
}

// Updates the status, and returns whether a value can be taken.
bool GeoSectionMeasurementHandler::CheckObstacles() {
  Readiness const readiness = ReadinessToGoOn(m_M);
  SetMeasurementStatus(readiness < Readiness::Silent  ? MeasurementState::DetectorsMissing
                       : readiness < Readiness::Ready ? MeasurementState::Obstacles
                       : DifferentDetectorChoosen()   ? MeasurementState::WrongDetector
                                                      : MeasurementState::Ready);
  return MeasurementStatus() == MeasurementState::Ready;
}

auto GeoSectionMeasurementHandler::FirstUnmeasured(int fromSection) const -> std::optional<Position> {
  for (int section = fromSection; section < std::ssize(m_DataModel.Sections()); ++section)
    if (int const point = Section(section).FirstUnmeasured(); point >= 0) return Position{section, point};
  return {};
}

// Every point but the active one has a value.
bool GeoSectionMeasurementHandler::IsDoneInNext() const {
  int missing = IsMeasured(m_Current) ? 0 : -1;
  for (GeoSection const& section : m_DataModel.Sections())
    missing += std::ranges::count(section.Points, false, &GeoMeasurementPoint::IsMeasured);
  return missing == 0;
}

void GeoSectionMeasurementHandler::MoveTo(Position position) {
  m_Current = position;
  m_Attempt.HasFailed = false;
  SetActive(position.Section >= 0);
  if (Active()) m_DataModel.StorePoint(QString("%1.%2").arg(position.Section).arg(position.Point));
  PointChanged();
}

auto GeoSectionMeasurementHandler::LastPosition() const -> std::optional<Position> {
  QStringList const numbers = m_DataModel.StoredPoint().split('.');
  Position const last{numbers.front().toInt(), numbers.back().toInt()};
  if (numbers.size() != 2 || last.Section < 0 || last.Section >= std::ssize(m_DataModel.Sections())) return {};
  if (last.Point < 0 || last.Point >= Section(last.Section).Count()) return {};
  return last;
}

void GeoSectionMeasurementHandler::OnActivated() {
  if (Active()) return;
  int const end = static_cast<int>(m_DataModel.Sections().size()) - 1;
  auto const begin = LastPosition() ? LastPosition() : FirstUnmeasured(0);
  MoveTo(begin.value_or(Position{end, Section(end).Count() - 1}));
}

void GeoSectionMeasurementHandler::Acquire() {
  if (m_M != m_AcquiringDetector || m_Attempt.Follow(m_M) != Readiness::Ready) return AbortAcquiring();
  SetAcquireProgress(static_cast<int>(m_M->DataMeasure.FilterStatus()));
  if (m_Attempt.IsComplete(*m_M)) m_Fsm.Fire(m_Attempt.WasMoved(*m_M) ? Events::AbortAcquire : Events::AcquireDone);
}

void GeoSectionMeasurementHandler::StoreValue() {
  m_Attempt.HasFailed = false;
  m_DataModel.SetVValueForPoint(m_Current.Section, m_Current.Point, m_M->DataMeasure.Psd0Y());
  MoveTo(FirstUnmeasured(m_Current.Section).value_or(m_Current));
  if (m_IsPointRequested) m_Fsm.Fire(Events::RemeasurePoint);
}

void GeoSectionMeasurementHandler::Clear(Position position) {
  MoveTo(position);
  m_DataModel.SetVValueForPoint(position.Section, position.Point, NAN);
}

void GeoSectionMeasurementHandler::DeletePoint() {
  auto const [section, point] = m_Current;
  if (IsDoneInNext() && IsMeasured(m_Current)) return Clear(m_Current);
  Clear(point > 0 ? Position{section, point - 1} : Position{section - 1, Section(section - 1).Count() - 1});
}

// At the first point the value can be taken at once. Elsewhere M must be moved there, and S aimed.
void GeoSectionMeasurementHandler::StartSectionAgain() {
  bool const isAtFirstPoint = m_Current.Point == 0;
  ClearSection(m_Current.Section);
  if (!CheckObstacles())
    m_Fsm.Fire(Events::Obstacles);
  else if (isAtFirstPoint)
    m_Fsm.Fire(Events::BeginAcquire);
}

void GeoSectionMeasurementHandler::ClearSection(int section) {
  for (int point = 0; point < Section(section).Count(); ++point) m_DataModel.SetVValueForPoint(section, point, NAN);
  MoveTo({section, 0});
}

}  // namespace Kavrel::Orvo::GeoBase
