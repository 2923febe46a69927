#pragma once

#include <cmath>

#include "calculations/shaft/IOffsetAngle.h"
#include "calculations/shaft/ShaftMeasurementType.h"
#include "calculations/tolerances/ToleranceVector.h"
#include "foundation/types/Enumerations.h"

namespace Kavrel::Orvo::Shaft {

class ShaftCoupling;
class ShaftMeasurementInstance;
struct ThermalCompensation;

// The graded result of one coupling, in system units. Result 1 is the offset, or angle A of a spacer shaft; result 2 is
// the angle, or angle B. An angle shown as a gap is a length. A grade is ToleranceVector::NoTolerance,
// ToleranceVector::Fail, or 0 to 2.
struct CalcResult {
  double HorizontalResult1 = NAN;
  double HorizontalResult2 = NAN;
  double VerticalResult1 = NAN;
  double VerticalResult2 = NAN;
  int HorizontalToleranceValue1 = ToleranceVector::NoTolerance;
  int HorizontalToleranceValue2 = ToleranceVector::NoTolerance;
  int VerticalToleranceValue1 = ToleranceVector::NoTolerance;
  int VerticalToleranceValue2 = ToleranceVector::NoTolerance;
  Quantity Result1Quantity = Quantity::Length;
  Quantity Result2Quantity = Quantity::Length;
};

// With `showGap`, and a coupling that has a diameter, angles become gaps. They are still graded as angles.
CalcResult GetCalcResult(IOffsetAngle const& offsetAngle, ShaftCoupling const& coupling, bool showGap);
// A manually entered coupling shows offsets and angles, whatever its type and the gap setting.
CalcResult GetManualEntryResult(IOffsetAngle const& offsetAngle, ShaftCoupling const& coupling);
// The entered offsets and angles plus the thermal compensation.
CalcResult GetManualEntryResult(ShaftCoupling const& coupling, ShaftMeasurementInstance const& instance,
                                ThermalCompensation const& thermalGrowth);

}  // namespace Kavrel::Orvo::Shaft
