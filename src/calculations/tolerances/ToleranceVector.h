#pragma once

#include <vector>

namespace Kavrel::Orvo {

// The limits of one quantity, the loosest first. The quantity is not graded when the first limit is NaN. A vector that
// contains a NaN equals no other.
struct ToleranceVector {
  static constexpr int NoTolerance = -2;
  static constexpr int Fail = -1;

  std::vector<double> Limits;

  int Count() const { return static_cast<int>(Limits.size()); }
  // NaN beyond the end; throws std::out_of_range below 0.
  double Item(int index) const;
  // The number of limits that the magnitude is below, minus one; Fail when it is below none of them. A value equal to a
  // limit is not below it.
  int Grade(double value) const;
  bool OK(double value) const { return Grade(value) >= 0; }
  // Whether the limits that are not NaN are positive and do not ascend.
  bool IsUsable() const;

  bool operator==(ToleranceVector const&) const = default;
};

}  // namespace Kavrel::Orvo
