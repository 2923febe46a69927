/*
 * Evens out samples by exponential smoothing or by a median or mean over a sliding window, and
 * counts them to tell how far a chain has filled. The window stages work from the first sample on,
 * with as many values as there are, and pass the raw value inwards untouched. FeedbackFilter ends
 * the chain; a last result of NaN means that it has no sample to build on.
 */
#include "devices/services/filters/SmoothingFilters.h"

#include <cmath>
#include <limits>
#include <numeric>
#include <stdexcept>

#include "calculations/numerics/Statistics.h"

namespace Kavrel::Orvo {
namespace {

double const NaN = std::numeric_limits<double>::quiet_NaN();

}  // namespace

FeedbackFilter::FeedbackFilter(double feedback, Parent parent)
    : ParentAwareFilter(std::move(parent)), m_LastFilteredValue(NaN) {
  UpdateConstants(feedback);
}

void FeedbackFilter::UpdateConstants(double feedback) {
  // Written as a negation so that NaN throws, too.
  if (!(feedback >= -1 && feedback <= 0)) {
    throw std::out_of_range("The feedback constant must in the range [-1; 0].");
  }
  m_FeedBack = feedback;
}

double FeedbackFilter::GetFilteredValue(double value, double) {
  // The first sample after a reset is its own predecessor and so comes out unchanged. Later, with
  // a feedback of -0.75, a 14 after a result of 10 gives 0.25 * 14 + 0.75 * 10 = 11.
  double const previous = std::isnan(m_LastFilteredValue) ? value : m_LastFilteredValue;
  m_LastFilteredValue = (m_FeedBack + 1) * value - m_FeedBack * previous;
  return m_LastFilteredValue;
}

void FeedbackFilter::ResetFilter() {
  m_LastFilteredValue = NaN;
  ParentAwareFilter::ResetFilter();
}

bool FeedbackFilter::IsFilterFilled() const {
  return !std::isnan(m_LastFilteredValue) && ParentAwareFilter::IsFilterFilled();
}

double FeedbackFilter::FilterStatus() const {
  return std::isnan(m_LastFilteredValue) ? 0 : ParentAwareFilter::FilterStatus();
}

double FillupFilter::GetFilteredValue(double value, double rawValue) {
  if (m_Counter < m_Length) ++m_Counter;
  if (BounceUntilFilled && m_Counter != m_Length) return value;
  return ParentAwareFilter::GetFilteredValue(value, rawValue);
}

void FillupFilter::ResetFilter() {
  m_Counter = 0;
  ParentAwareFilter::ResetFilter();
}

bool FillupFilter::IsFilterFilled() const { return m_Counter == m_Length && ParentAwareFilter::IsFilterFilled(); }

double FillupFilter::FilterStatus() const {
  if (m_Length == 0) return 100;
  double const status = 100.0 * m_Counter / m_Length;
  // While samples bounce, an empty feedback stage further in reports 0, so the minimum would hide
  // the progress of the count.
  return BounceUntilFilled ? status : std::min(status, ParentAwareFilter::FilterStatus());
}

double MedianFilter::GetFilteredValue(double value, double rawValue) {
  m_Values.Append(value);
  return ParentAwareFilter::GetFilteredValue(Statistics::Median(m_Values.Values()), rawValue);
}

double AverageFilter::GetFilteredValue(double value, double rawValue) {
  m_Sum += value;
  if (auto const oldest = m_Values.Append(value)) m_Sum -= *oldest;
  m_NextSum += value;
  if (++m_NextCount == m_Values.Length()) {
    // With a length of 3 and the samples 1 to 6, m_NextSum is 4 + 5 + 6 = 15 at the sixth, exactly
    // the window's content.
    m_Sum = std::exchange(m_NextSum, 0);
    m_NextCount = 0;
  }
  // An infinite or missing value must not affect the sum after it has left the window.
  if (!std::isfinite(m_Sum)) m_Sum = std::accumulate(m_Values.Values().begin(), m_Values.Values().end(), 0.0);
  return ParentAwareFilter::GetFilteredValue(m_Sum / m_Values.Count(), rawValue);
}

void AverageFilter::ResetFilter() {
  // The sums must restart together with the window, or values it no longer holds would stay in the
  // mean.
  m_Sum = m_NextSum = 0;
  m_NextCount = 0;
  WindowedFilter::ResetFilter();
}

}  // namespace Kavrel::Orvo
