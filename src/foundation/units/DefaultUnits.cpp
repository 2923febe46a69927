#include "foundation/units/DefaultUnits.h"

#include <cmath>
#include <stdexcept>

namespace Kavrel::Orvo {
namespace {

struct UnitRow {
  Orvo::Quantity Quantity;
  Orvo::Classification Classification;
  UnitDefinition const* Metric;
  UnitDefinition const* Imperial;
};

// A classification without a row of its own takes the quantity's Default row.
constexpr UnitRow UnitRows[] = {
    {Quantity::Length, Classification::Medium, &UnitMillimeter, &UnitInch},
    {Quantity::Length, Classification::Large, &UnitMeter, &UnitFoot},
    {Quantity::Length, Classification::Default, &UnitMillimeter, &UnitMils},
    {Quantity::Velocity, Classification::Large, &UnitMetersecond, &UnitInchsecond},
    {Quantity::Velocity, Classification::Default, &UnitMilimetersecond, &UnitInchsecond},
    {Quantity::Acceleration, Classification::Large, &UnitMetersecond2, &UnitInchsecond2},
    {Quantity::Acceleration, Classification::Default, &UnitGravity, &UnitGravity},
    {Quantity::Temperature, Classification::Default, &UnitDegreeCelsius, &UnitDegreeFahrenheit},
    {Quantity::Frequency, Classification::Small, &UnitRPM, &UnitRPM},
    {Quantity::Frequency, Classification::Default, &UnitHertz, &UnitHertz},
    {Quantity::Time, Classification::Medium, &UnitMinute, &UnitMinute},
    {Quantity::Time, Classification::Large, &UnitHour, &UnitHour},
    {Quantity::Time, Classification::Default, &UnitSecond, &UnitSecond},
};

UnitOfMeasurement PrecisionAngleUnit(bool isMetric, AngleSystem angleSystem) {
  switch (angleSystem) {
    case AngleSystem::Small:
      if (!isMetric) return {1, UnitInch, 1, UnitFoot};
      break;
    case AngleSystem::Medium:
      if (isMetric) return {1, UnitMillimeter, 1, UnitMeter};
      return {1, UnitMils, 1, UnitInch};
    case AngleSystem::ArcSecond:
      return UnitArcsecond;
    case AngleSystem::Large:
    case AngleSystem::Degree:
      break;
  }
  return UnitDegree;
}

UnitOfMeasurement AngleUnit(bool isMetric, Classification classification, AngleSystem angleSystem,
                            double referenceLength) {
  switch (classification) {
    case Classification::Degree1D:
      return UnitDegree1D;
    case Classification::Degree2D:
      return UnitDegree;
    case Classification::Precision:
      return PrecisionAngleUnit(isMetric, angleSystem);
    case Classification::Medium:
      if (isMetric) return {1, UnitMillimeter, 1000, UnitMillimeter};
      return {1, UnitInch, 1, UnitFoot};
    default:
      break;
  }
  bool const hasLength = !std::isnan(referenceLength);
  if (isMetric) return {1, UnitMillimeter, hasLength ? referenceLength : 100, UnitMillimeter};
  return {1, UnitMils, hasLength ? referenceLength * UnitInch.ConversionFactor : 1, UnitInch};
}

struct ResolutionRow {
  UnitDefinition const* Nominator;
  UnitDefinition const* Denominator;
  Orvo::Classification Classification;  // Unknown: all classes that have no row above
  int Decimals[4];                      // by preset
  double DefaultStep = 0;               // of the Default preset, where it is coarser than its decimals
};

constexpr auto Any = Classification::Unknown;
constexpr ResolutionRow ResolutionRows[] = {
    {&UnitMillimeter, nullptr, Classification::Medium, {0, 0, 0, 0}},
    {&UnitMillimeter, nullptr, Classification::Large, {0, 0, 0, 0}},
    {&UnitMillimeter, nullptr, Any, {1, 2, 3, 4}},
    {&UnitMeter, nullptr, Any, {1, 1, 1, 1}},
    {&UnitMils, nullptr, Any, {0, 0, 1, 2}, 10},
    {&UnitInch, nullptr, Any, {2, 2, 2, 2}},
    {&UnitFoot, nullptr, Any, {0, 0, 0, 0}},
    {&UnitMilimetersecond, nullptr, Classification::Small, {1, 1, 1, 1}},
    {&UnitMilimetersecond, nullptr, Any, {2, 2, 2, 2}},
    {&UnitMetersecond, nullptr, Any, {1, 1, 1, 1}},
    {&UnitInchsecond, nullptr, Any, {2, 2, 2, 2}},
    {&UnitGravity, nullptr, Classification::Small, {1, 1, 1, 1}},
    {&UnitGravity, nullptr, Any, {3, 3, 3, 3}},
    {&UnitMetersecond2, nullptr, Any, {1, 1, 1, 1}},
    {&UnitInchsecond2, nullptr, Any, {1, 1, 1, 1}},
    {&UnitDegree1D, nullptr, Any, {1, 1, 1, 1}},
    {&UnitDegree, nullptr, Classification::Degree2D, {2, 2, 2, 2}},
    {&UnitDegree, nullptr, Classification::Precision, {2, 3, 4, 5}},
    {&UnitDegree, nullptr, Any, {1, 1, 1, 1}},
    {&UnitArcsecond, nullptr, Any, {0, 0, 1, 2}, 10},
    {&UnitDegreeCelsius, nullptr, Any, {1, 1, 1, 1}},
    {&UnitDegreeFahrenheit, nullptr, Any, {1, 1, 1, 1}},
    {&UnitDegreeKelvin, nullptr, Any, {1, 1, 1, 1}},
    {&UnitHertz, nullptr, Any, {0, 0, 0, 0}},
    {&UnitRPM, nullptr, Any, {0, 0, 0, 0}},
    {&UnitSecond, nullptr, Any, {0, 0, 0, 0}},
    {&UnitMinute, nullptr, Any, {0, 0, 0, 0}},
    {&UnitHour, nullptr, Any, {0, 0, 0, 0}},
    {&UnitNumber, nullptr, Classification::Small, {1, 2, 1, 1}},
    {&UnitNumber, nullptr, Classification::Medium, {0, 1, 0, 0}},
    {&UnitNumber, nullptr, Any, {0, 0, 0, 0}},
    {&UnitMillimeter, &UnitMillimeter, Any, {1, 2, 3, 4}},
    {&UnitMillimeter, &UnitMeter, Any, {1, 2, 3, 4}},
    {&UnitMils, &UnitInch, Any, {1, 2, 3, 4}},  // the limits of tolerances are as small as 0.1
    {&UnitInch, &UnitFoot, Any, {3, 4, 5, 6}},
};

constexpr double Steps[] = {1, 0.1, 0.01, 0.001, 0.0001, 0.00001, 0.000001};

}  // namespace

UnitOfMeasurement GetDefaultUserUnit(UnitSystem unitSystem, Quantity quantity, Classification classification,
                                     AngleSystem angleSystem, double referenceLength) {
  if (classification == Classification::Unknown) return UnitNumber;
  bool const isMetric = unitSystem == UnitSystem::Metric;
  if (quantity == Quantity::Angle) return AngleUnit(isMetric, classification, angleSystem, referenceLength);
  for (auto const& row : UnitRows) {
    if (row.Quantity != quantity) continue;
    if (row.Classification == classification || row.Classification == Classification::Default) {
      return isMetric ? *row.Metric : *row.Imperial;
    }
  }
  return UnitNumber;
}

ResolutionDefinition GetDefaultUserResolution(PredefinedResolutions preset, UnitOfMeasurement const& unit,
                                              Classification classification) {
  if (classification == Classification::Unknown) {
    throw std::invalid_argument("Classification == Unknown is not accepted.");
  }
  for (auto const& row : ResolutionRows) {
    if (row.Nominator != unit.Nominator() || row.Denominator != unit.Denominator()) continue;
    if (row.Classification != classification && row.Classification != Any) continue;
    int const decimals = row.Decimals[static_cast<int>(preset)];
    bool const isCoarse = preset == PredefinedResolutions::Default && row.DefaultStep > 0;
    return {decimals, isCoarse ? row.DefaultStep : Steps[decimals]};
  }
  throw std::logic_error("No default resolution decided for the unit " + unit.ShortName().toStdString());
}

}  // namespace Kavrel::Orvo
