#include "calculations/straightness/StraightnessMeasurementPoints.h"

#include <algorithm>
#include <stdexcept>

namespace Kavrel::Orvo {

std::vector<StraightnessMeasurementPoints::Point>::const_iterator StraightnessMeasurementPoints::Place(
    double distance) const {
  return std::ranges::lower_bound(m_Points, distance, NaNFirst(), [](Point const& point) { return point->Distance(); });
}

bool StraightnessMeasurementPoints::IsAt(std::vector<Point>::const_iterator place, double distance) const {
  return place != m_Points.end() && !NaNFirst()(distance, (*place)->Distance());
}

void StraightnessMeasurementPoints::Add(Point const& point) {
  auto const place = Place(point->Distance());
  bool const isTaken = IsAt(place, point->Distance());
  if (isTaken && point->IsEmptyPoint()) {
    throw std::invalid_argument(
        "Cannot add empty point to this distance since it already contains another measurement point!");
  }
  point->m_References = m_References;
  point->m_Tolerance = m_Tolerance;
  if (!isTaken) {
    m_Points.insert(place, point);
  } else if (*place != point) {
    Point const old = *place;
    m_Points[place - m_Points.begin()] = point;
    Replace(old, point);
  }
  MeasurementPointsChanged();
}

void StraightnessMeasurementPoints::Replace(Point const& old, Point const& point) {
  point->SetVerticalReferenceOffset(old->VerticalReferenceOffset());
  old->SetVerticalReferenceOffset(0);
  point->SetHorizontalReferenceOffset(old->HorizontalReferenceOffset());
  old->SetHorizontalReferenceOffset(0);
  if (old->IsReferencePoint()) m_References->SwapReferencePoint(*point, *old);
  if (!old->IsEmptyPoint()) m_History[old->Distance()].push_back(old);
}

void StraightnessMeasurementPoints::Remove(Point const& point) {
  auto const history = m_History.find(point->Distance());
  if (auto const current = std::ranges::find(m_Points, point); current != m_Points.end()) {
    point->SetIsReferencePoint(false);
    m_Points.erase(current);
    if (history != m_History.end()) m_History.erase(history);
  } else if (history != m_History.end()) {
    std::erase(history->second, point);
    if (history->second.empty()) m_History.erase(history);
  } else {
    return;
  }
  MeasurementPointsChanged();
}

void StraightnessMeasurementPoints::AlterDistance(double oldDistance, double newDistance) {
  if (IsAt(Place(newDistance), newDistance) || m_History.contains(newDistance)) {
    throw std::invalid_argument("Cannot move measurement points to a distance that already contains points.");
  }
  if (auto const place = Place(oldDistance); IsAt(place, oldDistance)) {
    Point const point = *place;
    m_Points.erase(place);
    point->m_Distance = newDistance;
    m_Points.insert(Place(newDistance), point);
  }
  if (auto history = m_History.extract(oldDistance)) {
    for (auto const& point : history.mapped()) point->m_Distance = newDistance;
    history.key() = newDistance;
    m_History.insert(std::move(history));
  }
  m_References->UpdateReferencePointCalculations();
  MeasurementPointsChanged();
}

void StraightnessMeasurementPoints::Clear() {
  m_History.clear();
  m_Points.clear();
  m_References->ForgetReferences();
  MeasurementPointsChanged();
}

std::vector<double> StraightnessMeasurementPoints::Distances() const {
  std::vector<double> distances;
  for (auto const& point : m_Points) distances.push_back(point->Distance());
  return distances;
}

StraightnessMeasurementPoints::Point const& StraightnessMeasurementPoints::GetMeasurementPointAtDistance(
    double distance) const {
  auto const place = Place(distance);
  if (!IsAt(place, distance)) throw std::out_of_range("There is no measurement point at this distance.");
  return *place;
}

int StraightnessMeasurementPoints::GetMeasurementPointIndex(StraightnessMeasurementPointBase const& point) const {
  auto const place = Place(point.Distance());
  return IsAt(place, point.Distance()) ? static_cast<int>(place - m_Points.begin()) : -1;
}

std::vector<StraightnessMeasurementPoints::Point> StraightnessMeasurementPoints::GetMeasurementPointHistoryAt(
    int index) const {
  auto const history = m_History.find(Item(index)->Distance());
  return history == m_History.end() ? std::vector<Point>() : history->second;
}

int StraightnessMeasurementPoints::HistoryPointsCount() const {
  std::size_t count = 0;
  for (auto const& [distance, points] : m_History) count += points.size();
  return static_cast<int>(count);
}

double StraightnessMeasurementPoints::TableSize() const {
  return Count() < 2 ? 0 : m_Points.back()->Distance() - m_Points.front()->Distance();
}

std::vector<StraightnessMeasurementPoints::Point> StraightnessMeasurementPoints::MeasurementPointsWithValues() const {
  std::vector<Point> points;
  std::ranges::copy_if(m_Points, std::back_inserter(points), [](Point const& point) { return !point->IsEmptyPoint(); });
  return points;
}

std::vector<double> StraightnessMeasurementPoints::EachWithValues(double (StraightnessMeasurementPointBase::*value)()
                                                                      const) const {
  std::vector<double> values;
  for (auto const& point : MeasurementPointsWithValues()) values.push_back((*point.*value)());
  return values;
}

std::vector<double> StraightnessMeasurementPoints::DistancesWithValues() const {
  return EachWithValues(&StraightnessMeasurementPointBase::Distance);
}

std::vector<double> StraightnessMeasurementPoints::HorizontalValues() const {
  return EachWithValues(&StraightnessMeasurementPointBase::HorizontalValueReferenced);
}

std::vector<double> StraightnessMeasurementPoints::VerticalValues() const {
  return EachWithValues(&StraightnessMeasurementPointBase::VerticalValueReferenced);
}

std::vector<double> StraightnessMeasurementPoints::HorizontalRawValues() const {
  return EachWithValues(&StraightnessMeasurementPointBase::HorizontalRawValue);
}

std::vector<double> StraightnessMeasurementPoints::VerticalRawValues() const {
  return EachWithValues(&StraightnessMeasurementPointBase::VerticalRawValue);
}

}  // namespace Kavrel::Orvo
