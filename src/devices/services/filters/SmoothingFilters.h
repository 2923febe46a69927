#pragma once

#include "devices/services/filters/WindowedFilter.h"

namespace Kavrel::Orvo {

// Exponential smoothing. It is always the innermost stage that sees samples: it calls no parent.
class FeedbackFilter : public ParentAwareFilter {
 public:
  explicit FeedbackFilter(double feedback, Parent parent = nullptr);
  // From -1 (new samples have no effect) to 0 (no smoothing).
  void UpdateConstants(double feedback);

  double GetFilteredValue(double value, double rawValue) override;
  void ResetFilter() override;
  bool IsFilterFilled() const override;
  double FilterStatus() const override;

 private:
  double m_FeedBack = 0;
  double m_LastFilteredValue;
};

// Counts samples. While BounceUntilFilled, the inner stages get no samples until the count is reached.
class FillupFilter : public ParentAwareFilter {
 public:
  explicit FillupFilter(int length, Parent parent = nullptr) : ParentAwareFilter(std::move(parent)), m_Length(length) {}
  bool BounceUntilFilled = false;

  double GetFilteredValue(double value, double rawValue) override;
  void ResetFilter() override;
  bool IsFilterFilled() const override;
  double FilterStatus() const override;

 private:
  int m_Length;
  int m_Counter = 0;
};

// Moving median.
class MedianFilter : public WindowedFilter {
 public:
  using WindowedFilter::WindowedFilter;

  double GetFilteredValue(double value, double rawValue) override;
};

// Moving average, at the same cost for any length.
class AverageFilter : public WindowedFilter {
 public:
  using WindowedFilter::WindowedFilter;

  double GetFilteredValue(double value, double rawValue) override;
  void ResetFilter() override;

 private:
  double m_Sum = 0;
  // A second sum of the newest values. Once it covers the whole window it replaces the running sum, so that rounding
  // errors do not accumulate.
  double m_NextSum = 0;
  int m_NextCount = 0;
};

}  // namespace Kavrel::Orvo
