#pragma once

#include "devices/services/filters/FilterChains.h"

namespace Kavrel::Orvo {

// A filter bank: passes a channel's samples through the chain of the current filter level. Each change of the level
// starts with an empty chain.
class FilterStairCase {
 public:
  FilterStairCase(FilteredChannel channel, bool isMeasFilter, int level = 1)
      : m_Channel(channel), m_IsMeasFilter(isMeasFilter) {
    SetFilterLevel(level);
  }

  FilterType Type() const { return FilterType::Manual; }
  FilteredChannel Channel() const { return m_Channel; }
  // -1: no filtering.
  int FilterLevel() const { return m_FilterLevel; }
  void SetFilterLevel(int level);
  bool NoFilter() const { return !m_CurrentFilter; }

  double GetFilteredValue(double value);
  void ResetFilter();
  bool IsFilterFilled() const { return NoFilter() || m_CurrentFilter->IsFilterFilled(); }
  // Percent.
  double FilterStatus() const { return NoFilter() ? 100 : m_CurrentFilter->FilterStatus(); }

  bool ThresholdActive() const { return m_ThresholdActive; }
  void SetThresholdActive(bool value);
  // The input has jumped and the chain was restarted.
  Event<> ThresholdExceeded;

 private:
  FilteredChannel m_Channel;
  bool m_IsMeasFilter;
  int m_FilterLevel = -1;
  bool m_ThresholdActive = true;
  std::shared_ptr<ParentAwareFilter> m_CurrentFilter;
  Subscription m_Jumps;
};

}  // namespace Kavrel::Orvo
