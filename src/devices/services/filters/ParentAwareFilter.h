#pragma once

#include <memory>

#include "platform/Event.h"

namespace Kavrel::Orvo {

// Whether the user chooses the level of a filter.
enum class FilterType { Manual, Auto, Undefined };

// A stage of a filter chain: takes one sample with each call, passes its output to the next inner stage, its parent,
// and returns the parent's result. A chain is owned by its outermost stage and used on one thread. This base class
// passes every sample through.
class ParentAwareFilter {
 public:
  using Parent = std::unique_ptr<ParentAwareFilter>;

  explicit ParentAwareFilter(Parent parent = nullptr) : m_ParentFilter(std::move(parent)) {}
  virtual ~ParentAwareFilter() = default;
  ParentAwareFilter(ParentAwareFilter const&) = delete;
  ParentAwareFilter& operator=(ParentAwareFilter const&) = delete;

  // The raw value is the sample as it came into the chain.
  virtual double GetFilteredValue(double value, double rawValue) {
    return m_ParentFilter ? m_ParentFilter->GetFilteredValue(value, rawValue) : value;
  }
  // Forgets the samples of this stage and those further in.
  virtual void ResetFilter() {
    if (m_ParentFilter) m_ParentFilter->ResetFilter();
  }
  // The stages have seen enough samples for a settled value.
  virtual bool IsFilterFilled() const { return !m_ParentFilter || m_ParentFilter->IsFilterFilled(); }
  // Percent.
  virtual double FilterStatus() const { return m_ParentFilter ? m_ParentFilter->FilterStatus() : 100; }

  FilterType Type() const { return FilterType::Undefined; }

  // Switches the detection of jumps, for this stage and those further in.
  bool ThresholdActive() const { return m_ThresholdActive; }
  void SetThresholdActive(bool value);
  // Called by a stage that detects a jump of the input. The innermost stage then resets itself and raises the event.
  void OnThresholdExceeded();
  ParentAwareFilter& InnermostFilter() { return m_ParentFilter ? m_ParentFilter->InnermostFilter() : *this; }
  Event<> ThresholdExceeded;

 private:
  Parent m_ParentFilter;
  bool m_ThresholdActive = false;
};

}  // namespace Kavrel::Orvo
