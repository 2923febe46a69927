/*
 * Detects a jump of the input by its distance from the last result or by a lasting trend, and then
 * restarts the chain. The detecting stage resets itself and the stages further in, and
 * OnThresholdExceeded lets the chain's owner reset the rest. The sample that triggers is returned
 * at once and is not added to the stage's window.
 */
#include "devices/services/filters/ThresholdFilters.h"

#include <cmath>
#include <stdexcept>

#include "calculations/numerics/Statistics.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo {
namespace {

int const FixedDelay = 19;  // samples that are too new to estimate the usual spread

}  // namespace

ThresholdFilterStatic::ThresholdFilterStatic(int delay, int length, double minimumThreshold, Parent parent)
    : WindowedFilter(length, std::move(parent)), m_Delay(delay), m_MinimumThreshold(minimumThreshold) {
  if (length < 2 * delay) {
    throw std::out_of_range("The 'length' must be at least twice the 'time delay' value!");
  }
  if (length >= 1 && delay < FixedDelay) throw std::out_of_range("The 'delay' must be >= _fixedDelay.");
  // Detection is off in a new base object; this call also switches it on for the stages further
  // in.
  SetThresholdActive(true);
}

double ThresholdFilterStatic::GetFilteredValue(double value, double rawValue) {
  if (m_DelayCounter < m_Delay) ++m_DelayCounter;
  // With a delay of 48, the 48th sample after a reset is the first to be checked, against the
  // result and threshold left by the 47th.
  if (ThresholdActive() && m_DelayCounter >= m_Delay && std::abs(rawValue - m_LastFilteredValue) > m_Threshold) {
    ResetFilter();
    OnThresholdExceeded();
    Log::Trace("ThresholdFilterStatic", u"Threshold static triggered");
    return value;
  }
  m_Values.Append(rawValue);
  CalculateThreshold();
  m_LastFilteredValue = ParentAwareFilter::GetFilteredValue(value, rawValue);
  return m_LastFilteredValue;
}

void ThresholdFilterStatic::CalculateThreshold() {
  // Leaves out the newest 19 values, so that a shift which has just begun doesn't raise the
  // threshold. A full window of 97 uses 78: with a minimum of 0.01, a spread of 0.02 gives 0.08
  // and one of 0.001 gives 0.01.
  int const settled = m_Values.Count() - FixedDelay;
  m_Threshold =
      settled > 1 ? std::max(m_MinimumThreshold, 4 * Statistics::PeakToPeak(m_Values.Values().first(settled))) : 1e9;
}

void ThresholdFilterStatic::ResetFilter() {
  m_DelayCounter = 0;
  WindowedFilter::ResetFilter();
}

double ThresholdFilterDynamic::GetFilteredValue(double value, double rawValue) {
  if (m_DelayCounter < m_Delay) ++m_DelayCounter;
  // Tests the count up to the previous sample: with a threshold of 58, the sample after a count of
  // 59 triggers.
  if (ThresholdActive() && m_DelayCounter == m_Delay && m_SignCounter > m_Threshold) {
    ResetFilter();
    OnThresholdExceeded();
    Log::Trace("ThresholdFilterDynamic", u"Threshold dynamic triggered");
    return value;
  }
  m_Values.Append(value);
  CalculateTrend();
  return ParentAwareFilter::GetFilteredValue(value, rawValue);
}

// With a threshold of 58, a count of 40 and a last difference of 0.2, a reversal of 0.05 keeps the
// count and one of 0.15 clears it.
void ThresholdFilterDynamic::CalculateTrend() {
  double const difference = m_Values.Values().back() - m_Values.Values().front();
  int const sign = (difference > 0) - (difference < 0);
  if (sign == m_LastSign) {
    ++m_SignCounter;
    m_LastDifference = difference;
  } else if (m_SignCounter < m_Threshold / 2 || std::abs(difference) >= 0.5 * std::abs(m_LastDifference)) {
    // After a long trend, a small reversal does not reset the count.
    m_SignCounter = 0;
  }
  // Stored even when the count survives, so a trend that goes on in the new direction adds to it.
  m_LastSign = sign;
}

void ThresholdFilterDynamic::ResetFilter() {
  m_DelayCounter = 0;
  m_SignCounter = 0;
  WindowedFilter::ResetFilter();
}

}  // namespace Kavrel::Orvo
