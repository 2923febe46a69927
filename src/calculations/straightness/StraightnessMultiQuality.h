#pragma once

#include <vector>

#include "calculations/straightness/StraightnessMeasurementRecord.h"

// How well the rotation angles of a point's readings surround the bore: 0 (not at all) to 1.
namespace Kavrel::Orvo::StraightnessMultiQuality {

// The gaps between neighbouring angles all round, in degrees, ascending.
std::vector<double> CalcAngleSectors(std::vector<StraightnessReading> const& readings);
// Based on the angle that remains without the `limit` largest gaps.
double CalcSpreadValue(std::vector<StraightnessReading> const& readings, int limit);

// 0 when the spread does not allow the fit. An ellipse needs readings over more than a third of the turn, and has its
// full value from half a turn on.
double AngularSpreadValueCircle(std::vector<StraightnessReading> const& readings);
double AngularSpreadValueEllipse(std::vector<StraightnessReading> const& readings);

inline bool AngularSpreadEnoughCircle(std::vector<StraightnessReading> const& readings) {
  return AngularSpreadValueCircle(readings) > 0;
}
inline bool AngularSpreadEnoughEllipse(std::vector<StraightnessReading> const& readings) {
  return AngularSpreadValueEllipse(readings) > 0;
}

}  // namespace Kavrel::Orvo::StraightnessMultiQuality
