/*
 * Shields the inner stages from input they can't smooth: missing readings are returned without
 * going further in, and angles that leap by a full turn are made continuous on the way in and
 * wrapped again on the way out.
 */
#include "devices/services/filters/GuardFilters.h"

#include <cmath>

namespace Kavrel::Orvo {

// The negated comparison makes NaN a missing value, too.
bool MillionFilter::IsMillionValue(double value) { return !(std::abs(value) < 990000); }

double MillionFilter::GetFilteredValue(double value, double rawValue) {
  if (!IsMillionValue(value)) {
    m_MillionValueCounter = 0;
    m_ResetAllowed = true;
    return ParentAwareFilter::GetFilteredValue(value, rawValue);
  }
  ++m_MillionValueCounter;
  int const limit = ThresholdActive() ? m_MillionLimit : ThresholdInactiveFactor * m_MillionLimit;
  if (m_MillionValueCounter > limit && m_ResetAllowed) {
    // Stays false through the reset below until a real reading arrives, so a long gap restarts the
    // chain only once.
    m_ResetAllowed = false;
    ResetFilter();
    OnThresholdExceeded();
  }
  return value;
}

void MillionFilter::ResetFilter() {
  m_MillionValueCounter = 0;
  ParentAwareFilter::ResetFilter();
}

// With a modulus of 360 and a high point of 180, -179 after a result of 179 goes inwards as 181;
// if 181 comes back, it is returned as -179.
double ModulusFilter::GetFilteredValue(double value, double rawValue) {
  // Shifts the value by whole turns, as near as possible to the last result. The raw value is shifted too, since a
  // later stage compares it with results.
  double const shift = std::isnan(m_Previous) ? 0 : m_Modulus * std::nearbyint((m_Previous - value) / m_Modulus);
  m_Previous = ParentAwareFilter::GetFilteredValue(value + shift, rawValue + shift);

  double const lowPoint = m_HighPoint - m_Modulus;
  if (m_Previous < lowPoint) {
    return m_Previous + m_Modulus * (std::floor((lowPoint - m_Previous) / m_Modulus) + 1);
  }
  if (m_Previous >= m_HighPoint) {
    return m_Previous - m_Modulus * (std::floor((m_Previous - m_HighPoint) / m_Modulus) + 1);
  }
  return m_Previous;
}

void ModulusFilter::ResetFilter() {
  m_Previous = std::numeric_limits<double>::quiet_NaN();
  ParentAwareFilter::ResetFilter();
}

}  // namespace Kavrel::Orvo
