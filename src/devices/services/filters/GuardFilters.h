#pragma once

#include <limits>

#include "devices/services/filters/ParentAwareFilter.h"

namespace Kavrel::Orvo {

// Holds missing values back from the inner stages, and restarts those once after many missing values in a row.
class MillionFilter : public ParentAwareFilter {
 public:
  explicit MillionFilter(int limit, Parent parent = nullptr)
      : ParentAwareFilter(std::move(parent)), m_MillionLimit(limit) {}
  // While the detection of jumps is off, so many times more missing values are allowed.
  int ThresholdInactiveFactor = 5;

  // Devices report a missing reading as a number that no reading reaches.
  static bool IsMillionValue(double value);

  double GetFilteredValue(double value, double rawValue) override;
  void ResetFilter() override;

 private:
  int m_MillionLimit;
  int m_MillionValueCounter = 0;
  bool m_ResetAllowed = true;
};

// Unwraps a circular value for the inner stages, and wraps what they return.
class ModulusFilter : public ParentAwareFilter {
 public:
  // Results lie from highPoint - modulus up to, not including, highPoint.
  ModulusFilter(double modulus, double highPoint, Parent parent = nullptr)
      : ParentAwareFilter(std::move(parent)), m_Modulus(modulus), m_HighPoint(highPoint) {}

  double GetFilteredValue(double value, double rawValue) override;
  void ResetFilter() override;

 private:
  double m_Modulus;
  double m_HighPoint;
  double m_Previous = std::numeric_limits<double>::quiet_NaN();
};

}  // namespace Kavrel::Orvo
