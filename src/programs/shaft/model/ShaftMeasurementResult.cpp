#include "programs/shaft/model/ShaftMeasurementResult.h"

#include <numeric>

namespace Kavrel::Orvo::Shaft {
namespace {

double ShownNumber(FormattedResult const& result, UnitAndResolutionHandler const& units) {
  return units.ConvertSystemToUserDefaultUnitAndResolution(result.Value, result.Quantity, result.Classification);
}

CalcResult EmptyCalcResult(ShaftMeasurementType type) {
  Quantity const second = type == ShaftMeasurementType::OffsetAngle ? Quantity::Angle : Quantity::Length;
  return {NAN, NAN, NAN, NAN, 0, 0, 0, 0, Quantity::Length, second};
}

double MeanOfResults(std::span<double const> values) {
  return std::accumulate(values.begin(), values.end(), 0.0) / static_cast<double>(values.size());
}

double SpreadOfResults(std::span<double const> values) {
  if (std::ranges::any_of(values, [](double value) { return std::isnan(value); })) return NAN;
  auto const [lowest, highest] = std::ranges::minmax(values);
  return highest - lowest;
}

}  // namespace

double ShaftResult::ConvertedResult1(UnitAndResolutionHandler const& units) const {
  return ShownNumber(Result1, units);
}
double ShaftResult::ConvertedResult2(UnitAndResolutionHandler const& units) const {
  return ShownNumber(Result2, units);
}

ShaftMeasurementResult::ShaftMeasurementResult(CalcResult const& result, bool setupIsMirrored)
    : V(result.Result1Quantity, result.VerticalResult1, result.Result2Quantity, result.VerticalResult2,
        result.VerticalToleranceValue1, result.VerticalToleranceValue2),
      H(result.Result1Quantity, result.HorizontalResult1, result.Result2Quantity, result.HorizontalResult2,
        result.HorizontalToleranceValue1, result.HorizontalToleranceValue2),
      SetupIsMirrored(setupIsMirrored) {
  if (!setupIsMirrored) return;
  for (ShaftResult* const direction : {&V, &H}) {
    std::swap(direction->Result1, direction->Result2);
    std::swap(direction->ToleranceGrading1, direction->ToleranceGrading2);
  }
}

ShaftMeasurementResult::ShaftMeasurementResult(ShaftMeasurementType type, bool mirrored)
    : ShaftMeasurementResult(EmptyCalcResult(type), mirrored) {}

QStringList ResultEnds(ShaftMeasurementType type, bool setupIsMirrored) {
  if (type != ShaftMeasurementType::AngleAngle) return {"", ""};
  return setupIsMirrored ? QStringList{"B", "A"} : QStringList{"A", "B"};
}

bool ValidateQuantities(std::span<ShaftMeasurementResult const> results) {
  auto const quantities = [](ShaftMeasurementResult const& r) {
    return std::array{r.H.Result1.Quantity, r.H.Result2.Quantity, r.V.Result1.Quantity, r.V.Result2.Quantity};
  };
  return std::ranges::all_of(results, [&](auto const& r) { return quantities(r) == quantities(results.front()); });
}

ShaftMeasurementResult AggregateResults(std::span<ShaftMeasurementResult const> results,
                                        std::function<double(std::span<double const>)> const& operation,
                                        ShaftMeasurementType type, bool mirrored) {
  if (results.empty()) return {type, mirrored};
  ShaftMeasurementResult total = results.front();
  for (auto const direction : {&ShaftMeasurementResult::H, &ShaftMeasurementResult::V}) {
    ShaftResult& target = total.*direction;
    for (auto const member : {&ShaftResult::Result1, &ShaftResult::Result2}) {
      std::vector<double> values;
      for (ShaftMeasurementResult const& result : results) values.push_back((result.*direction.*member).Value);
      (target.*member).Value = operation(values);
    }
    target.ToleranceGrading1 = target.ToleranceGrading2 = ToleranceVector::NoTolerance;
  }
  return total;
}

ShaftMeasurementResult Average(std::span<ShaftMeasurementResult const> results, ShaftMeasurementType type,
                               bool mirrored) {
  return AggregateResults(results, MeanOfResults, type, mirrored);
}

ShaftMeasurementResult PeakToPeak(std::span<ShaftMeasurementResult const> results, ShaftMeasurementType type,
                                  bool mirrored) {
  return AggregateResults(results, SpreadOfResults, type, mirrored);
}

}  // namespace Kavrel::Orvo::Shaft
