#pragma once

#include <map>

#include "calculations/numerics/NaNFirst.h"
#include "calculations/straightness/StraightnessMeasurementPointBase.h"

namespace Kavrel::Orvo {

// The points of one measurement in order of distance, one for each distance; all points without a distance share one
// position. A point that replaces another inherits its role on the reference line, and the old one moves to the history
// of that distance.
class StraightnessMeasurementPoints : public IStraightnessMeasurementPoints, public ITableSizeProvider {
 public:
  using Point = std::shared_ptr<StraightnessMeasurementPointBase>;

  StraightnessMeasurementPoints(std::shared_ptr<StraightnessReferenceHandler> references,
                                std::shared_ptr<StraightnessTolerance> tolerance)
      : m_References(std::move(references)), m_Tolerance(std::move(tolerance)) {}

  void Add(Point const& point);
  // Keeps the distance with an empty point.
  void AddDistance(double distance) { Add(std::make_shared<StraightnessMeasurementPointEmpty>(distance)); }
  // Removing a current point also removes its history; a replaced point is removed from the history.
  void Remove(Point const& point);
  void AlterDistance(double oldDistance, double newDistance);
  void Clear();
  Event<> MeasurementPointsChanged;

  // The current points, empty ones included.
  int Count() const { return static_cast<int>(m_Points.size()); }
  Point const& Item(int index) const { return m_Points.at(index); }
  std::vector<Point> const& MeasurementPointsList() const { return m_Points; }
  std::vector<double> Distances() const;
  Point const& GetMeasurementPointAtDistance(double distance) const;
  // The index of the point's distance, -1 when there is none.
  int GetMeasurementPointIndex(StraightnessMeasurementPointBase const& point) const;
  // The points replaced at the distance of the i-th point, oldest first.
  std::vector<Point> GetMeasurementPointHistoryAt(int index) const;
  int HistoryPointsCount() const;
  // From the first to the last point.
  double TableSize() const override;

  std::vector<Point> MeasurementPointsWithValues() const;
  std::vector<double> DistancesWithValues() const override;
  std::vector<double> HorizontalValues() const override;
  std::vector<double> VerticalValues() const override;
  std::vector<double> HorizontalRawValues() const override;
  std::vector<double> VerticalRawValues() const override;
  IStraightnessPoint& PointWithValues(int index) const override { return *MeasurementPointsWithValues().at(index); }

 private:
  // Where the distance is, or belongs.
  std::vector<Point>::const_iterator Place(double distance) const;
  bool IsAt(std::vector<Point>::const_iterator place, double distance) const;
  void Replace(Point const& old, Point const& point);
  std::vector<double> EachWithValues(double (StraightnessMeasurementPointBase::*value)() const) const;

  std::shared_ptr<StraightnessReferenceHandler> m_References;
  std::shared_ptr<StraightnessTolerance> m_Tolerance;
  std::vector<Point> m_Points;
  std::map<double, std::vector<Point>, NaNFirst> m_History;
};

}  // namespace Kavrel::Orvo
