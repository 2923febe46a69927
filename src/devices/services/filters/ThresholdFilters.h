#pragma once

#include "devices/services/filters/WindowedFilter.h"

namespace Kavrel::Orvo {

// Restarts the chain when the distance of a raw value from the last result is much larger than the spread of recent raw
// values.
class ThresholdFilterStatic : public WindowedFilter {
 public:
  // Starts to watch after `delay` samples. The spread is that of the last `length` samples. With 0 and 0 it never
  // restarts.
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

// Restarts the chain when the values keep moving in one direction. Constant values count as moving, too.
class ThresholdFilterDynamic : public WindowedFilter {
 public:
  // Starts to watch after `delay` samples. Restarts after more than `threshold` equal trends in a row, each over
  // `length` samples.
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
