#include "programs/shaft/model/CalcResult.h"

#include "calculations/shaft/AngleAngle.h"
#include "programs/shaft/model/CompValue.h"
#include "programs/shaft/model/ShaftCoupling.h"
#include "programs/shaft/model/ShaftMeasurementInstance.h"

namespace Kavrel::Orvo::Shaft {
namespace {

// Grades result 1 as the given quantity and result 2 as an angle.
CalcResult GradedResult(ByDirection<double> first, ByDirection<double> second, Quantity firstQuantity,
                        SimpleShaftToleranceManager const& tolerances) {
  auto const gradeFirst = [&](double value) {
    return firstQuantity == Quantity::Angle ? tolerances.AngleGrade(value) : tolerances.OffsetGrade(value);
  };
  return {first.H,
          second.H,
          first.V,
          second.V,
          gradeFirst(first.H),
          tolerances.AngleGrade(second.H),
          gradeFirst(first.V),
          tolerances.AngleGrade(second.V),
          firstQuantity,
          Quantity::Angle};
}

void TurnAnglesIntoGaps(CalcResult& result, double diameter) {
  if (result.Result1Quantity == Quantity::Angle) {
    result.HorizontalResult1 *= diameter;
    result.VerticalResult1 *= diameter;
  }
  result.HorizontalResult2 *= diameter;
  result.VerticalResult2 *= diameter;
  result.Result1Quantity = result.Result2Quantity = Quantity::Length;
}

}  // namespace

CalcResult GetCalcResult(IOffsetAngle const& offsetAngle, ShaftCoupling const& coupling, bool showGap) {
  ByDirection<double> const angles{offsetAngle.HorizontalAngle(), offsetAngle.VerticalAngle()};
  CalcResult result;
  switch (coupling.MountedResultType()) {
    case ShaftMeasurementType::OffsetAngle:
      result = GradedResult({offsetAngle.HorizontalOffset(), offsetAngle.VerticalOffset()}, angles, Quantity::Length,
                            coupling.Tolerances());
      break;
    case ShaftMeasurementType::AngleAngle: {
      auto const ends = AngleAngle::From(offsetAngle, coupling.AB());
      result = GradedResult({ends.HorizontalAAngle, ends.VerticalAAngle}, {ends.HorizontalBAngle, ends.VerticalBAngle},
                            Quantity::Angle, coupling.Tolerances());
      break;
    }
    case ShaftMeasurementType::Angle:
      result = GradedResult({NAN, NAN}, angles, Quantity::Length, coupling.Tolerances());
      result.HorizontalToleranceValue1 = result.VerticalToleranceValue1 = ToleranceVector::NoTolerance;
      break;
  }
  if (showGap && !std::isnan(coupling.Diameter())) TurnAnglesIntoGaps(result, coupling.Diameter());
  return result;
}

CalcResult GetManualEntryResult(IOffsetAngle const& offsetAngle, ShaftCoupling const& coupling) {
  return GradedResult({offsetAngle.HorizontalOffset(), offsetAngle.VerticalOffset()},
                      {offsetAngle.HorizontalAngle(), offsetAngle.VerticalAngle()}, Quantity::Length,
                      coupling.Tolerances());
}

CalcResult GetManualEntryResult(ShaftCoupling const& coupling, ShaftMeasurementInstance const& instance,
                                ThermalCompensation const& thermalGrowth) {
  ManualEntryValue const entry = instance.BackEnd().ManualEntry.value_or(ManualEntryValue());
  return GradedResult({entry.H1 + thermalGrowth.HorizontalOffset.CalculationValue(),
                       entry.V1 + thermalGrowth.VerticalOffset.CalculationValue()},
                      {entry.H2 + thermalGrowth.HorizontalAngle.CalculationValue(),
                       entry.V2 + thermalGrowth.VerticalAngle.CalculationValue()},
                      Quantity::Length, coupling.Tolerances());
}

}  // namespace Kavrel::Orvo::Shaft
