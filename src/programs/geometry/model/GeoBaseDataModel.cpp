#include "programs/geometry/model/GeoBaseDataModel.h"

namespace Kavrel::Orvo::GeoBase {

void GeoBaseDataModel::SetNumberOfMeasurePoints(int count) {
  int const columns = count / Rows;
  if (columns == Entity.Columns() || columns < 2 || columns > MaxColumns) return;
  bool const isChanged = Change([&] {
    std::ranges::copy(m_Stored->XDeltas, m_XDeltas.begin());
    m_Stored->XDeltas.assign(m_XDeltas.begin(), m_XDeltas.begin() + columns - 1);
    m_Stored->NamingConvention = IsTwist() ? NamingConvention::Alphabet : NamingConvention::ABNumbers;
    m_Stored->ReferencePointsGridCoordinates.clear();
    auto const discarded = m_Sections;
    CreateGrid();
    SetSectionPart();
    for (GeoSection const& section : discarded) RemoveDetector(section.SerialNumber);
    StorePoint({});
  });
  if (isChanged) Q_EMIT NumberOfMeasurePointsChanged();
}

std::vector<GeoBaseDataModel::Spacing> GeoBaseDataModel::Spacings() const {
  std::vector<Spacing> spacings;
  for (int i = 0; i + 1 < Entity.Columns(); ++i)
    spacings.push_back({Entity.At(i, 0)->Label + '-' + Entity.At(i + 1, 0)->Label, m_Stored->XDeltas[i]});
  spacings.push_back({Entity.At(0, 0)->Label + '-' + Entity.At(0, 1)->Label, m_Stored->YDeltas[0]});
  return spacings;
}

void GeoBaseDataModel::SetSpacing(int index, double value) {
  double& spacing = index == Entity.Columns() - 1 ? m_Stored->YDeltas[0] : m_Stored->XDeltas.at(index);
  Change(spacing, value > 0 ? value : NAN);
}

int GeoBaseDataModel::EnteredSpacings() const {
  auto const isEntered = [](double spacing) { return !std::isnan(spacing); };
  return std::ranges::count_if(m_Stored->XDeltas, isEntered) + (!IsTwist() && isEntered(m_Stored->YDeltas[0]));
}

void GeoBaseDataModel::SetEntityPointDistances() {
  bool const isValid = DistancesValid(), areEntered = AnyDistancesEntered();
  for (GridPoint const& point : Entity.Points()) {
    int const column = point->XIndex, row = point->YIndex;
    double x = column, y = row;
    if (areEntered && column > 0) x = Entity.At(column - 1, row)->X() + m_Stored->XDeltas[column - 1];
    if (areEntered && row > 0 && !IsTwist()) y = m_Stored->YDeltas[0];
    point->XDistance = isValid ? x : NAN;
    point->YDistance = isValid ? y : NAN;
  }
}

void GeoBaseDataModel::CalculateResult() {
  SetEntityPointDistances();
  if (IsTwist())
    TwistSectionMeasurement::CalculateResultFromEntity(m_Sections, Entity);
  else
    FlatnessSectionMeasurement::CalculateResultFromEntity(m_Sections);
  if (auto const points = StoredReferencePoints())
    Entity.Plane.SetThreeReferencePoints((*points)[0], (*points)[1], (*points)[2]);
}

void GeoBaseDataModel::SetVValueForPoint(int section, int point, double value) {
  bool const isChanged = Change([&] {
    GeoSection& changed = m_Sections.at(section);
    if (!IsTwist()) MarkEarlierValues(changed.Points, changed.Points.at(point), WasInterrupted);
    changed.Points.at(point).MeasuredVValue = value;
    if (point == 0 && !std::isnan(value)) changed.Offset = value;
    if (!std::isnan(value)) WasInterrupted = m_Part->AreValuesCopied = false;
    SetSectionPart();
  });
  if (isChanged) SectionMeasurementChanged(section, point, value);
}

bool GeoBaseDataModel::CheckSectionDetector(std::int32_t serialNumber, int section) {
  std::int32_t const before = m_Sections.at(section).SerialNumber;
  if (before == serialNumber) return true;
  Change([&] {
    m_Sections[section].SerialNumber = serialNumber;
    SetSectionPart();
    RemoveDetector(before);
  });
  return before == 0;
}

void GeoBaseDataModel::SetSectionLaser(std::int32_t serialNumber, int section) {
  if (m_Sections.at(section).LaserSerialNumber == serialNumber) return;
  Change([&] {
    m_Sections[section].LaserSerialNumber = serialNumber;
    SetSectionPart();
  });
}

std::optional<GeoBaseDataModel::ReferencePoints> GeoBaseDataModel::StoredReferencePoints() const {
  auto const& stored = m_Stored->ReferencePointsGridCoordinates;
  if (stored.size() != 3) return {};
  ReferencePoints points;
  for (int i = 0; i < 3; ++i) {
    auto const [column, row] = stored[i];
    if (column < 0 || column >= Entity.Columns() || row < 0 || row >= Rows) return {};
    points[i] = Entity.At(column, row);
  }
  auto const inGrid = [&](int i) { return SurfacePoint{1.0 * points[i]->XIndex, 1.0 * points[i]->YIndex, 0}; };
  if (!MakesGoodReference(inGrid(0), inGrid(1), inGrid(2))) return {};
  return points;
}

void GeoBaseDataModel::StoreReferencePoints(std::optional<ReferencePoints> const& points) {
  if (points == StoredReferencePoints()) return;
  Change([&] {
    auto& stored = m_Stored->ReferencePointsGridCoordinates;
    stored.clear();
    if (!points) return;
    for (GridPoint const& point : *points) stored.push_back({point->XIndex, point->YIndex});
  });
}

std::vector<std::int32_t> GeoBaseDataModel::DetectorSerialNumbers() const {
  std::vector<std::int32_t> numbers;
  for (GeoDetector const& detector : m_Part->GeoDetectors) numbers.push_back(detector.SerialNumber);
  return numbers;
}

std::vector<std::int32_t> GeoBaseDataModel::MeasuringDetectors() const {
  std::vector<std::int32_t> numbers;
  for (GeoSection const& section : m_Sections) {
    if (std::ranges::none_of(section.Points, &GeoMeasurementPoint::IsMeasured)) continue;
    numbers.push_back(section.SerialNumber);
    if (!IsTwist()) continue;
    if (section.LaserSerialNumber != 0)
      numbers.push_back(section.LaserSerialNumber);
    else
      std::ranges::copy(DetectorSerialNumbers(), std::back_inserter(numbers));
  }
  return numbers;
}

std::set<int> GeoBaseDataModel::ListOfDetectorSerials() const {
  if (m_Part->AreValuesCopied) return {};
  auto const detectors = MeasuringDetectors();
  return {detectors.begin(), detectors.end()};
}

void GeoBaseDataModel::AddDetector(std::int32_t serialNumber, LaserType type) {
  if (std::ranges::count(m_Part->GeoDetectors, serialNumber, &GeoDetector::SerialNumber) > 0) return;
  Change([&] { m_Part->GeoDetectors.push_back({serialNumber, type}); });
}

void GeoBaseDataModel::RemoveDetector(std::int32_t serialNumber) {
  if (std::ranges::count(m_Sections, serialNumber, &GeoSection::SerialNumber) > 0) return;
  auto const isThatOne = [&](GeoDetector const& detector) { return detector.SerialNumber == serialNumber; };
  Change([&] { return std::erase_if(m_Part->GeoDetectors, isThatOne) > 0; });
}

bool GeoBaseDataModel::TryGetApplicationConfiguration(QString const& key) const {
  auto const found = m_Part->ApplicationConfiguration.find(key);
  return found != m_Part->ApplicationConfiguration.end() && found->second;
}

void GeoBaseDataModel::TrySetApplicationConfiguration(QString const& key, bool value) {
  if (Change([&] { m_Part->ApplicationConfiguration[key] = value; })) ConfigurationChanged();
}

}  // namespace Kavrel::Orvo::GeoBase
