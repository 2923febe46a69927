#pragma once

#include <QString>

#include "foundation/types/Enumerations.h"

namespace Kavrel::Orvo {

// One row of the table of units below. A value in the unit is the value in the system unit of its quantity, times
// the factor, plus the offset.
struct UnitDefinition {
  Orvo::Quantity Quantity;
  char const* ShortName;
  char const* LongName;
  double ConversionFactor;
  double ConversionOffset = 0;
};

inline constexpr UnitDefinition UnitNumber{Quantity::Number, "", "", 1};

inline constexpr UnitDefinition UnitMillimeter{Quantity::Length, "mm", "millimeter", 1};
inline constexpr UnitDefinition UnitMeter{Quantity::Length, "m", "meter", 0.001};
inline constexpr UnitDefinition UnitInch{Quantity::Length, "in", "inch", 0.039370078740157};
inline constexpr UnitDefinition UnitMils{Quantity::Length, "mils", "mils", 39.37007874015748};
inline constexpr UnitDefinition UnitFoot{Quantity::Length, "ft", "foot", 0.003280839895013123};

inline constexpr UnitDefinition UnitMilimetersecond{Quantity::Velocity, "mm/s", "milimeter per second", 1};
inline constexpr UnitDefinition UnitMetersecond{Quantity::Velocity, "m/s", "meter per second", 0.001};
inline constexpr UnitDefinition UnitInchsecond{Quantity::Velocity, "in/s", "inch per second", 0.039370078740157};

// One g is 9.8 m/s² throughout the system.
inline constexpr UnitDefinition UnitGravity{Quantity::Acceleration, "g", "g", 1};
inline constexpr UnitDefinition UnitMetersecond2{Quantity::Acceleration, "m/s²", "meter per second square", 9.8};
inline constexpr UnitDefinition UnitMilimetersecond2{Quantity::Acceleration, "mm/s2", "milimeter per second squared",
                                                     9800};
inline constexpr UnitDefinition UnitInchsecond2{Quantity::Acceleration, "in/s²", "inch per second square",
                                                385.82677165353863};

inline constexpr UnitDefinition UnitRadian{Quantity::Angle, "rad", "radian", 1};
inline constexpr UnitDefinition UnitDegree{Quantity::Angle, "°", "degree", 57.29577951308232};
inline constexpr UnitDefinition UnitArcminute{Quantity::Angle, "arcmin", "minute of arc", 3437.746770784939};
inline constexpr UnitDefinition UnitArcsecond{Quantity::Angle, "arcsec", "second of arc", 206264.8062470964};
// Degrees of a one-axis angle, which is held in degrees.
inline constexpr UnitDefinition UnitDegree1D{Quantity::Angle, "°", "degree", 1};

inline constexpr UnitDefinition UnitDegreeCelsius{Quantity::Temperature, "°C", "degrees Celsius", 1};
inline constexpr UnitDefinition UnitDegreeFahrenheit{Quantity::Temperature, "°F", "degrees Fahrenheit", 1.8, 32};
inline constexpr UnitDefinition UnitDegreeKelvin{Quantity::Temperature, "K", "degrees Kelvin", 1, 273.15};

inline constexpr UnitDefinition UnitHertz{Quantity::Frequency, "Hz", "Hertz", 1};
inline constexpr UnitDefinition UnitRPM{Quantity::Frequency, "RPM", "Revolutions per minute", 60};

inline constexpr UnitDefinition UnitSecond{Quantity::Time, "s", "second", 1};
inline constexpr UnitDefinition UnitMinute{Quantity::Time, "min", "minute", 0.016666666666666666};
inline constexpr UnitDefinition UnitHour{Quantity::Time, "h", "hour", 0.0002777777777777778};

// A unit of the table, or an angle as a machinist reads a slope: a length over a length, such as mm/100 mm.
class UnitOfMeasurement {
 public:
  UnitOfMeasurement(UnitDefinition const& unit) : m_Nominator(&unit) {}
  // The generic angle. Throws unless both units are lengths and both values are above 0.
  UnitOfMeasurement(double nominator, UnitDefinition const& nominatorUnit, double denominator,
                    UnitDefinition const& denominatorUnit);

  QString ShortName() const { return Name(&UnitDefinition::ShortName); }
  QString LongName() const { return Name(&UnitDefinition::LongName); }
  Orvo::Quantity Quantity() const { return m_Denominator ? Quantity::Angle : m_Nominator->Quantity; }
  double ConversionFactor() const;
  double ConversionOffset() const { return m_Nominator->ConversionOffset; }

  double FromSystem(double value) const { return value * ConversionFactor() + ConversionOffset(); }
  // 0 K stands for no value.
  double ToSystem(double value) const;

  // The rows that the unit is made of; a unit of the table has no denominator.
  UnitDefinition const* Nominator() const { return m_Nominator; }
  UnitDefinition const* Denominator() const { return m_Denominator; }

  bool operator==(UnitOfMeasurement const&) const = default;

 private:
  QString Name(char const* UnitDefinition::*name) const;

  UnitDefinition const* m_Nominator;
  UnitDefinition const* m_Denominator = nullptr;
  double m_NominatorValue = 1;
  double m_DenominatorValue = 1;
};

// From one unit into another of the same quantity; throws for any other.
double ConvertBetweenUnits(double value, UnitOfMeasurement const& from, UnitOfMeasurement const& to);

}  // namespace Kavrel::Orvo
