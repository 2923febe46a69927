#pragma once

#include <functional>
#include <span>

#include "foundation/units/UnitAndResolutionHandler.h"
#include "programs/shaft/model/CalcResult.h"

namespace Kavrel::Orvo::Shaft {

// One direction of a coupling result, ready to be shown.
struct ShaftResult {
  ShaftResult(Quantity quantity1, double value1, Quantity quantity2, double value2, int grading1, int grading2)
      : Result1(FormatResult(quantity1, value1)),
        Result2(FormatResult(quantity2, value2)),
        ToleranceGrading1(grading1),
        ToleranceGrading2(grading2) {}

  FormattedResult Result1, Result2;
  int ToleranceGrading1, ToleranceGrading2;

  static FormattedResult FormatResult(Quantity quantity, double value) {
    return {value, quantity, Classification::Small};
  }
  // The number that the user sees: rounded, in the user's unit.
  double ConvertedResult1(UnitAndResolutionHandler const& units) const;
  double ConvertedResult2(UnitAndResolutionHandler const& units) const;
};

struct ShaftMeasurementResult {
  // When mirrored, results 1 and 2 are swapped, with their grades.
  explicit ShaftMeasurementResult(CalcResult const& result, bool setupIsMirrored = false);
  // No result: NaN with grade 0.
  ShaftMeasurementResult(ShaftMeasurementType type, bool mirrored);

  ShaftResult V, H;
  bool SetupIsMirrored;
};

// The ends of a spacer shaft, "A" and "B", in the order of results 1 and 2. Empty texts for other results.
QStringList ResultEnds(ShaftMeasurementType type, bool setupIsMirrored);

// All results have the quantities of the first one.
bool ValidateQuantities(std::span<ShaftMeasurementResult const> results);

// Applies the operation to each of the four values. The outcome is not graded; without results it is the empty result.
ShaftMeasurementResult AggregateResults(std::span<ShaftMeasurementResult const> results,
                                        std::function<double(std::span<double const>)> const& operation,
                                        ShaftMeasurementType type, bool mirrored);
ShaftMeasurementResult Average(std::span<ShaftMeasurementResult const> results, ShaftMeasurementType type,
                               bool mirrored);
ShaftMeasurementResult PeakToPeak(std::span<ShaftMeasurementResult const> results, ShaftMeasurementType type,
                                  bool mirrored);

}  // namespace Kavrel::Orvo::Shaft
