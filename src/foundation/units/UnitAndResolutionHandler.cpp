/*
 * Turns system values into the numbers and texts that the user reads, and entered numbers back
 * into system values. A call first picks the unit from the current settings, through
 * GetDefaultUnit or GAPUnit, and converts with it; where a step applies, the resolution is taken
 * for that same unit and rounding comes last. The settings are read on each call and no result is
 * cached, so a changed setting shows in the next result. NaN passes through the arithmetic and
 * becomes text in FormatIntoString.
 */
#include "foundation/units/UnitAndResolutionHandler.h"

#include <charconv>
#include <cmath>

#include "platform/EnumName.h"

namespace Kavrel::Orvo {

double RoundToResolution(double value, ResolutionDefinition const& resolution) {
  double const step = resolution.MinimumResolution;
  // fmod returns the part beyond the last full step with the sign of value, so both signs round
  // alike: with step 1, 2.5 leaves 0.5 and becomes 3, and -2.5 becomes -3. A small negative such
  // as -0.2 minus itself is plain 0, so the text shows no minus sign before a zero.
  double const rest = std::fmod(value, step);
  return std::abs(rest) >= step / 2 ? value - rest + std::copysign(step, value) : value - rest;
}

QString FormatIntoString(double value, ResolutionDefinition const& resolution) {
  double const rounded = RoundToResolution(value, resolution);
  // An infinite value ends here too, because fmod makes it NaN.
  if (std::isnan(rounded)) return UnitAndResolutionHandler::NoValueString;
  char text[340];  // the largest double has 309 digits
  // to_chars ignores the locale and writes no terminating zero, so the length comes from end.ptr.
  auto const end =
      std::to_chars(text, text + sizeof text, rounded, std::chars_format::fixed, resolution.NumberOfDecimals);
  return QString::fromLatin1(text, end.ptr - text);
}

Classification ParseClassification(QStringView text) {
  return ToEnum<Classification>(text, Qt::CaseInsensitive).value_or(Classification::Unknown);
}

QString UnitAndResolutionHandler::ViewString(double value, Quantity quantity, Classification classification) const {
  auto const unit = GetDefaultUnit(quantity, classification);
  // Conversion precedes rounding because the step counts in the user's unit.
  return FormatIntoString(unit.FromSystem(value), Resolution(unit, classification));
}

QString UnitAndResolutionHandler::LimitString(double limit, Quantity quantity) const {
  constexpr int MostDecimals = 6;  // a limit from a file can be as small as it likes
  auto const unit = GetDefaultUnit(quantity, Classification::Small);
  double const value = unit.FromSystem(limit);
  auto resolution = Resolution(unit, Classification::Small);
  // With two decimals and step 0.01, a limit of 0.004 would read 0.00, which is off by more than
  // the allowed 0.0004; a third decimal gives 0.004 and ends the loop. For 0 and NaN the
  // comparison is false at once, so they never enter it.
  while (std::abs(RoundToResolution(value, resolution) - value) > std::abs(value) / 10 &&
         resolution.NumberOfDecimals < MostDecimals) {
    resolution = {resolution.NumberOfDecimals + 1, 0};
  }
  return FormatIntoString(value, resolution);
}

double UnitAndResolutionHandler::ConvertSystemToUserDefaultUnitAndResolution(double value, Quantity quantity,
                                                                             Classification classification) const {
  auto const unit = GetDefaultUnit(quantity, classification);
  return RoundToResolution(unit.FromSystem(value), Resolution(unit, classification));
}

double UnitAndResolutionHandler::ConvertSystemToUserDefaultUnit(double value, Quantity quantity,
                                                                Classification classification) const {
  return GetDefaultUnit(quantity, classification).FromSystem(value);
}

double UnitAndResolutionHandler::ConvertUserDefaultToSystemUnit(double value, Quantity quantity,
                                                                Classification classification) const {
  // With kelvin as the user's unit, an entered 0 comes back as NaN.
  return GetDefaultUnit(quantity, classification).ToSystem(value);
}

UnitOfMeasurement UnitAndResolutionHandler::GetDefaultUnit(Quantity quantity, Classification classification) const {
  // Temperature has its own setting, so metric lengths can go with °F. Unknown skips the switch
  // and takes the path of the other quantities.
  if (quantity == Quantity::Temperature && classification != Classification::Unknown) {
    switch (m_TemperatureSystem) {
      case TemperatureSystem::Celsius:
        return UnitDegreeCelsius;
      case TemperatureSystem::Fahrenheit:
        return UnitDegreeFahrenheit;
      case TemperatureSystem::Kelvin:
        return UnitDegreeKelvin;
    }
  }
  return GetDefaultUserUnit(m_UnitSystem, quantity, classification, m_AngleSystem);
}

QString UnitAndResolutionHandler::GetDefaultUnitString(Quantity quantity, Classification classification) const {
  return GetDefaultUnit(quantity, classification).ShortName();
}

double UnitAndResolutionHandler::GetMinimumResolution(Quantity quantity, Classification classification) const {
  return Resolution(GetDefaultUnit(quantity, classification), classification).MinimumResolution;
}

int UnitAndResolutionHandler::GetDefaultNumberOfDecimals(Quantity quantity, Classification classification) const {
  return Resolution(GetDefaultUnit(quantity, classification), classification).NumberOfDecimals;
}

QString UnitAndResolutionHandler::ConvertSystemToUserGAPDefaultUnitAndResolutionString(double angle,
                                                                                       double referenceLength) const {
  auto const unit = GAPUnit(referenceLength);
  return FormatIntoString(unit.FromSystem(angle), Resolution(unit, Classification::Small));
}

QString UnitAndResolutionHandler::GetDefaultGAPUnitString(bool round, double referenceLength) const {
  if (round && !std::isnan(referenceLength)) {
    UnitOfMeasurement const length = m_UnitSystem == UnitSystem::Metric ? UnitMillimeter : UnitInch;
    auto const resolution = GetDefaultUserResolution(m_Resolution, length, Classification::Small);
    // The length is rounded in the unit that is shown, then turned back, since GAPUnit expects mm.
    // If the step were 0.1 in, 100 mm would be 3.937 in, round to 3.9 in and go on as 99.06 mm.
    referenceLength = length.ToSystem(RoundToResolution(length.FromSystem(referenceLength), resolution));
  }
  return GAPUnit(referenceLength).ShortName();
}

ResolutionDefinition UnitAndResolutionHandler::Resolution(UnitOfMeasurement const& unit,
                                                          Classification classification) const {
  // The classification alone selects the preset, whatever the quantity of the unit.
  auto const preset = classification == Classification::Precision ? m_AngleResolution : m_Resolution;
  return GetDefaultUserResolution(preset, unit, classification);
}

UnitOfMeasurement UnitAndResolutionHandler::GAPUnit(double referenceLength) const {
  return GetDefaultUserUnit(m_UnitSystem, Quantity::Angle, Classification::Small, m_AngleSystem, referenceLength);
}

}  // namespace Kavrel::Orvo
