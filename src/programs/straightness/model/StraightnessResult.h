#pragma once

#include <algorithm>
#include <cmath>

#include "persistence/document/StraightnessPart.h"

namespace Kavrel::Orvo::Straightness {

enum class StraightnessAppMode { Straightness, BoreCenter };

inline constexpr char const* DetectorSlotName = "Detector";
inline constexpr char const* LaserSlotName = "Laser";

// The program works on the stored records. A point's readings are in time order; it is measured when it has one.
using StraightnessMeasurementPoint = StraightnessMeasurementPointSO;
using StraightnessMeasurementPointValue = StraightnessMeasurementPointValueSO;

// One reading of a bore.
struct BoreCenterResultPointValue {
  QUuid Id;
  double RawV;
  QDateTime Timestamp;
  double Inclinometer;  // degrees
  double Deviation;     // from the fitted bore
};

// In mm. V and H are relative to the reference line, and NaN while the point has no result.
struct StraightnessResultPoint {
  double Distance, V, H;
  bool IsReference;
  QUuid Id;
  QString Name;
  std::vector<BoreCenterResultPointValue> Points{};
  int Number = 0;  // among all points by distance, also those that a reference line leaves out; counts from 1

  bool IsUnmeasured() const { return std::isnan(V) && std::isnan(H); }
};

// Ascending; points without a distance come last, in their old order.
inline void SortByDistance(std::vector<StraightnessResultPoint>& points) {
  std::ranges::stable_sort(
      points, [](double a, double b) { return a < b || (std::isnan(b) && !std::isnan(a)); },
      &StraightnessResultPoint::Distance);
}

inline void NumberByDistance(std::vector<StraightnessResultPoint>& points) {
  SortByDistance(points);
  for (int number = 1; StraightnessResultPoint & point : points) point.Number = number++;
}

struct StraightnessResult {
  Orvo::RefMode RefMode = Orvo::RefMode::Raw;   // of these values: raw while too few points are there for a line
  std::vector<StraightnessResultPoint> Points;  // by distance
  int MeasuredCount = 0;                        // also counts points that a reference line leaves out

  // The points that have a value here.
  int ValueCount() const {
    return static_cast<int>(std::ranges::count(Points, false, &StraightnessResultPoint::IsUnmeasured));
  }

  // Null when the result has no such point.
  StraightnessResultPoint const* Find(QUuid const& id) const {
    auto const found = std::ranges::find(Points, id, &StraightnessResultPoint::Id);
    return found == Points.end() ? nullptr : &*found;
  }
};

}  // namespace Kavrel::Orvo::Straightness
