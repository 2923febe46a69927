#pragma once

#include <cmath>

namespace Kavrel::Orvo::Shaft {

enum class CompStatus {
  Unset,    // not entered
  Invalid,  // entered, but cannot be calculated
  Valid,
};

// A thermal compensation value whose status survives arithmetic.
struct CompValue {
  CompStatus Status = CompStatus::Unset;
  double Value = 0;

  CompValue() = default;
  explicit CompValue(double value)
      : Status(std::isnan(value) ? CompStatus::Invalid : CompStatus::Valid), Value(value) {}
  explicit CompValue(CompStatus status) : Status(status), Value(NAN) {}
  static CompValue Invalid() { return CompValue(CompStatus::Invalid); }
  static CompValue Unset() { return CompValue(CompStatus::Unset); }

  bool IsValid() const { return Status == CompStatus::Valid; }
  bool IsInvalid() const { return Status == CompStatus::Invalid; }
  bool IsUnset() const { return Status == CompStatus::Unset; }
  double CalculationValue() const { return IsUnset() ? 0 : PresentationValue(); }
  double PresentationValue() const { return IsValid() ? Value : NAN; }

  friend CompValue operator-(CompValue a) {
    a.Value = -a.Value;
    return a;
  }
  friend CompValue operator+(CompValue a, CompValue b) {
    if (a.IsInvalid() || b.IsInvalid()) return Invalid();
    if (a.IsUnset()) return b;
    return b.IsUnset() ? a : CompValue(a.Value + b.Value);
  }
  friend CompValue operator-(CompValue a, CompValue b) { return a + -b; }
};

// What is added to the measured values of one coupling.
struct ThermalCompensation {
  CompValue HorizontalAngle, HorizontalOffset, VerticalAngle, VerticalOffset;
};

}  // namespace Kavrel::Orvo::Shaft
