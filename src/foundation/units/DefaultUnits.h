#pragma once

#include <limits>

#include "foundation/units/UnitOfMeasurement.h"

namespace Kavrel::Orvo {

// How finely a value is shown: rounded to the step, written with the decimals.
struct ResolutionDefinition {
  // Throws when one of them is negative. The step 0 stands for one unit of the last decimal.
  ResolutionDefinition(int numberOfDecimals, double minimumResolution);

  int NumberOfDecimals;
  double MinimumResolution;
};

// The unit in which the user sees a value of that kind and class. A reference length (in mm) turns a small angle into
// the rise over that length, such as mm/250 mm. Temperatures follow the unit system here; UnitAndResolutionHandler
// lets them follow the temperature system.
UnitOfMeasurement GetDefaultUserUnit(UnitSystem unitSystem, Quantity quantity, Classification classification,
                                     AngleSystem angleSystem,
                                     double referenceLength = std::numeric_limits<double>::quiet_NaN());

// The resolution of a preset for a unit. Throws for Classification::Unknown and for units that no default yields.
ResolutionDefinition GetDefaultUserResolution(PredefinedResolutions preset, UnitOfMeasurement const& unit,
                                              Classification classification);

}  // namespace Kavrel::Orvo
