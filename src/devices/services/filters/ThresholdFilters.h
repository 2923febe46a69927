#pragma once

#include "devices/services/filters/WindowedFilter.h"

namespace Kavrel::Orvo {

// Restarts the chain when a raw value leaves the last result by much more than the raw values lately spread.
class ThresholdFilterStatic : public WindowedFilter {
 public:
  // Watches after `delay` samples, over the spread of `length` ones. With 0 and 0 it never does.
  ThresholdFilterStatic(int delay, int length, double minimumThreshold, Parent parent = nullptr);

  double GetFilteredValue(double value, double rawValue) override;
  void ResetFilter() override;

 private:
  void CalculateThreshold();

  int m_Delay;
  double m_MinimumThreshold;
  int m_DelayCounter = 0;
  double m_Threshold = 1e9;
  double m_LastFilteredValue = 0;
};

// Restarts the chain when the values keep moving one way. Values that never change count as moving, too.
class ThresholdFilterDynamic : public WindowedFilter {
 public:
  // Watches after `delay` samples for more than `threshold` trends alike, each over `length` samples.
  ThresholdFilterDynamic(int delay, int length, int threshold, Parent parent = nullptr)
      : WindowedFilter(length, std::move(parent)), m_Delay(delay), m_Threshold(threshold) {
    SetThresholdActive(true);
  }

  double GetFilteredValue(double value, double rawValue) override;
  void ResetFilter() override;

 private:
  void CalculateTrend();

  int m_Delay;
  int m_Threshold;
  int m_DelayCounter = 0;
  int m_SignCounter = 0;
  int m_LastSign = 0;
  double m_LastDifference = 0;
};

}  // namespace Kavrel::Orvo
