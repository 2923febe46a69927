#pragma once

#include "calculations/geometry/TwistCalc.h"
#include "programs/geometry/model/CartesianEntity.h"

namespace Kavrel::Orvo::GeoBase {

struct GeoMeasurementPoint {
  GridPoint Point;  // null for the centre, where the diagonals of a twist measurement cross
  double MeasuredVValue = NAN;
  bool IsEarlier = false;  // see EarlierValues.h

  QString Label() const { return Point ? Point->Label : QStringLiteral("X"); }
  bool IsMeasured() const { return !std::isnan(MeasuredVValue); }
};

// Points that are measured one after another, against the same laser beam. The first and the last one are grid points.
struct GeoSection {
  int Tag = 0;
  std::vector<GeoMeasurementPoint> Points{};
  std::int32_t SerialNumber = 0;       // of the detector that measured it; 0: not measured
  double Offset = 0;                   // the reading at the first point
  std::int32_t LaserSerialNumber = 0;  // of the device whose beam it was measured against; 0: not known

  int Count() const { return static_cast<int>(Points.size()); }
  // -1 when all are measured.
  int FirstUnmeasured() const;
};

// All points in one section. A height is the point's reading less the first one.
namespace FlatnessSectionMeasurement {
std::vector<GeoSection> CreateFromEntity(CartesianEntity const& entity);
void CalculateResultFromEntity(std::vector<GeoSection> const& sections);
}  // namespace FlatnessSectionMeasurement

// The two diagonals; with more than four points also the two rails. Three corners are at 0, the last one at the twist.
// The inner points of a rail are measured against that rail's ends.
namespace TwistSectionMeasurement {
enum Tag { FirstRail, FirstDiagonal, SecondDiagonal, SecondRail };
std::vector<GeoSection> CreateFromEntity(CartesianEntity const& entity);
// Of the readings along the diagonals.
Orvo::TwistCalc TwistCalc(std::vector<GeoSection> const& sections);
// Also chooses the reference: three points with no other one above their plane.
void CalculateResultFromEntity(std::vector<GeoSection> const& sections, CartesianEntity& entity);
}  // namespace TwistSectionMeasurement

}  // namespace Kavrel::Orvo::GeoBase
