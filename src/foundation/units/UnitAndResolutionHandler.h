#pragma once

#include "foundation/units/DefaultUnits.h"
#include "platform/Event.h"

namespace Kavrel::Orvo {

// The one place where a value in system units becomes the number and text that the user sees, and an entered number a
// system value again. Rounded once, to the step of the chosen resolution, halves away from zero. NaN, no value, is
// shown as "---". Classification::Unknown is refused with an exception. Lives on the main thread.
class UnitAndResolutionHandler {
 public:
  static constexpr char const* NoValueString = "---";

  // Raised by every setter, also when the value stays the same.
  Event<> UnitAndResolutionSettingsUpdated;

  Orvo::UnitSystem CurrentUnitSystem() const { return m_UnitSystem; }
  void SetCurrentUnitSystem(UnitSystem value) { Set(m_UnitSystem, value); }
  Orvo::AngleSystem CurrentAngleSystem() const { return m_AngleSystem; }
  void SetCurrentAngleSystem(AngleSystem value) { Set(m_AngleSystem, value); }
  Orvo::TemperatureSystem CurrentTemperatureSystem() const { return m_TemperatureSystem; }
  void SetCurrentTemperatureSystem(TemperatureSystem value) { Set(m_TemperatureSystem, value); }
  // The preset for every classification but Precision, which has its own.
  PredefinedResolutions DefaultResolution() const { return m_Resolution; }
  void SetDefaultResolution(PredefinedResolutions value) { Set(m_Resolution, value); }
  PredefinedResolutions ResolutionForHighResolutionAngle() const { return m_AngleResolution; }
  void SetResolutionForHighResolutionAngle(PredefinedResolutions value) { Set(m_AngleResolution, value); }

  QString ViewString(double value, Quantity quantity, Classification classification) const;
  // The limit of a tolerance: a small length or angle, with more decimals than the resolution has when rounding would
  // change it by more than a tenth.
  QString LimitString(double limit, Quantity quantity) const;
  // The same as a number.
  double ConvertSystemToUserDefaultUnitAndResolution(double value, Quantity quantity,
                                                     Classification classification) const;
  // Not rounded.
  double ConvertSystemToUserDefaultUnit(double value, Quantity quantity, Classification classification) const;
  double ConvertUserDefaultToSystemUnit(double value, Quantity quantity, Classification classification) const;

  UnitOfMeasurement GetDefaultUnit(Quantity quantity, Classification classification) const;
  QString GetDefaultUnitString(Quantity quantity, Classification classification) const;
  double GetMinimumResolution(Quantity quantity, Classification classification) const;
  int GetDefaultNumberOfDecimals(Quantity quantity, Classification classification) const;

  // An angle as the rise over a reference length in mm, such as the diameter of a coupling; NaN: the usual length.
  QString ConvertSystemToUserGAPDefaultUnitAndResolutionString(double angle, double referenceLength) const;
  // The unit of that form, such as "mm/250 mm"; on demand with the length rounded as it is shown.
  QString GetDefaultGAPUnitString(bool round, double referenceLength) const;

 private:
  template <class T>
  void Set(T& setting, T value) {
    setting = value;
    UnitAndResolutionSettingsUpdated();
  }
  ResolutionDefinition Resolution(UnitOfMeasurement const& unit, Classification classification) const;
  UnitOfMeasurement GAPUnit(double referenceLength) const;

  UnitSystem m_UnitSystem = UnitSystem::Metric;
  AngleSystem m_AngleSystem{};  // unset until the settings are applied
  TemperatureSystem m_TemperatureSystem = TemperatureSystem::Celsius;
  PredefinedResolutions m_Resolution = PredefinedResolutions::Default;
  PredefinedResolutions m_AngleResolution = PredefinedResolutions::Default;
};

// To the nearest step, halves away from zero.
double RoundToResolution(double value, ResolutionDefinition const& resolution);
// The rounded value with its decimals.
QString FormatIntoString(double value, ResolutionDefinition const& resolution);
// The classification of that name in any letter case; Unknown for any other text.
Classification ParseClassification(QStringView text);

// A result with what is needed to show it.
struct FormattedResult {
  double Value;
  Orvo::Quantity Quantity;
  Orvo::Classification Classification;
  double Value2 = 0;  // takes no part in the text

  QString ToString(UnitAndResolutionHandler const& units) const {
    return units.ViewString(Value, Quantity, Classification);
  }
};

}  // namespace Kavrel::Orvo
