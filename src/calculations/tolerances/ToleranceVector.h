#pragma once

#include <vector>

namespace Kavrel::Orvo {

// The limits of one judged quantity, loosest first. A first limit that is NaN means that the quantity is not judged.
// A vector that holds a NaN equals no other.
struct ToleranceVector {
  static constexpr int NoTolerance = -2;
  static constexpr int Fail = -1;

  std::vector<double> Limits;

  int Count() const { return static_cast<int>(Limits.size()); }
  // NaN beyond the end; throws std::out_of_range below 0.
  double Item(int index) const;
  // The number of limits that the magnitude stays below, less one: from Fail for none of them upwards. On a limit
  // counts as beyond it.
  int Grade(double value) const;
  bool OK(double value) const { return Grade(value) >= 0; }
  // Positive and not ascending, as far as they are there.
  bool IsUsable() const;

  bool operator==(ToleranceVector const&) const = default;
};

}  // namespace Kavrel::Orvo
