#pragma once

#include <algorithm>

#include "devices/services/filters/ParentAwareFilter.h"
#include "devices/services/filters/SlidingWindow.h"

namespace Kavrel::Orvo {

// A stage that works on its last samples. It is filled when its window is full.
class WindowedFilter : public ParentAwareFilter {
 public:
  explicit WindowedFilter(int length, Parent parent = nullptr)
      : ParentAwareFilter(std::move(parent)), m_Values(length) {}

  void ResetFilter() override {
    m_Values.Clear();
    ParentAwareFilter::ResetFilter();
  }
  bool IsFilterFilled() const override { return m_Values.IsFull() && ParentAwareFilter::IsFilterFilled(); }
  double FilterStatus() const override { return std::min(m_Values.FillStatus(), ParentAwareFilter::FilterStatus()); }

 protected:
  SlidingWindow m_Values;
};

}  // namespace Kavrel::Orvo
