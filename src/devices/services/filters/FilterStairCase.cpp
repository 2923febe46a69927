#include "devices/services/filters/FilterStairCase.h"

#include <algorithm>

namespace Kavrel::Orvo {

void FilterStairCase::SetFilterLevel(int level) {
  std::shared_ptr<ParentAwareFilter> filter;
  if (level >= 0) filter = MakeFilterChain(m_Channel, m_IsMeasFilter, level);
  m_FilterLevel = std::max(level, -1);
  m_Jumps.Reset();
  m_CurrentFilter = std::move(filter);
  if (!m_CurrentFilter) return;
  m_CurrentFilter->SetThresholdActive(m_ThresholdActive);
  m_Jumps = m_CurrentFilter->InnermostFilter().ThresholdExceeded.Subscribe([this] {
    ResetFilter();
    ThresholdExceeded();
  });
}

double FilterStairCase::GetFilteredValue(double value) {
  // A handler of ThresholdExceeded may change the level while this chain is running, so it must be kept until then.
  auto const filter = m_CurrentFilter;
  return filter ? filter->GetFilteredValue(value, value) : value;
}

void FilterStairCase::ResetFilter() {
  if (m_CurrentFilter) m_CurrentFilter->ResetFilter();
}

void FilterStairCase::SetThresholdActive(bool value) {
  m_ThresholdActive = value;
  if (m_CurrentFilter) m_CurrentFilter->SetThresholdActive(value);
}

}  // namespace Kavrel::Orvo
