/*
 * Converts values and builds names for plain units and for slopes made of two lengths; a null
 * denominator marks the plain unit. Conversion between two units goes through the system unit, so
 * each needs just its own factor and offset.
 */
#include "foundation/units/UnitOfMeasurement.h"

#include <limits>
#include <stdexcept>

namespace Kavrel::Orvo {
namespace {

void Check(double value, UnitDefinition const& unit, std::string const& part) {
  if (unit.Quantity != Quantity::Length) {
    throw std::invalid_argument("The " + part + " unit of a generic angle unit must be a LENGTH quantity!");
  }
  if (value <= 0) throw std::invalid_argument("The " + part + " unit of a generic angle unit must be >0!");
}

QString WithValue(double value, char const* name) {
  // A value of 1 is left out, as in mm/250 mm; 15 digits keep binary noise out of a length such as
  // 99.06.
  return value == 1 ? QString(name) : QString::number(value, 'g', 15) + ' ' + QString(name);
}

}  // namespace

// Stores the addresses of both definitions, so these must outlive the unit, as the rows of the
// table do.
UnitOfMeasurement::UnitOfMeasurement(double nominator, UnitDefinition const& nominatorUnit, double denominator,
                                     UnitDefinition const& denominatorUnit)
    : m_Nominator(&nominatorUnit),
      m_Denominator(&denominatorUnit),
      m_NominatorValue(nominator),
      m_DenominatorValue(denominator) {
  Check(nominator, nominatorUnit, "nominator");
  Check(denominator, denominatorUnit, "denominator");
}

double UnitOfMeasurement::ConversionFactor() const {
  if (!m_Denominator) return m_Nominator->ConversionFactor;
  // For mm/250 mm this is (1 / 1) / (1 / 250) = 250, so 0.001 rad reads as a rise of 0.25 mm.
  return (m_Nominator->ConversionFactor / m_NominatorValue) / (m_Denominator->ConversionFactor / m_DenominatorValue);
}

double UnitOfMeasurement::ToSystem(double value) const {
  // Tested before the offset is taken off, which would turn 0 K into -273.15 °C.
  if (value == 0 && m_Nominator == &UnitDegreeKelvin) return std::numeric_limits<double>::quiet_NaN();
  return (value - ConversionOffset()) / ConversionFactor();
}

QString UnitOfMeasurement::Name(char const* UnitDefinition::*name) const {
  if (!m_Denominator) return m_Nominator->*name;
  return WithValue(m_NominatorValue, m_Nominator->*name) + '/' + WithValue(m_DenominatorValue, m_Denominator->*name);
}

double ConvertBetweenUnits(double value, UnitOfMeasurement const& from, UnitOfMeasurement const& to) {
  // A slope counts as an angle, so 0.5 mm/250 mm converts to 0.002 rad or about 412.5 arcsec.
  if (from.Quantity() != to.Quantity()) {
    throw std::invalid_argument("The start and final units must be of the same quantity type in a unit conversion!");
  }
  return to.FromSystem(from.ToSystem(value));
}

}  // namespace Kavrel::Orvo
