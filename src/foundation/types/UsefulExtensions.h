#pragma once

#include <QString>
#include <algorithm>
#include <cmath>
#include <concepts>

namespace Kavrel::Orvo {

// Into the range between two limits given in either order; NaN becomes the lower one.
template <class T>
T Clamp(T source, T start, T end) {
  auto const [low, high] = std::minmax(start, end);
  if constexpr (std::floating_point<T>) {
    if (std::isnan(source)) return low;
  }
  return std::clamp<T>(source, low, high);
}

// Maps one range linearly onto another; values outside stay outside.
template <std::floating_point T>
T ConvertRange(T value, T originalStart, T originalEnd, T newStart, T newEnd) {
  return (value - originalStart) * ((newEnd - newStart) / (originalEnd - originalStart)) + newStart;
}

// A text of more than `maxChars` characters ends with "..." after them.
inline QString Truncate(QString const& value, int maxChars) {
  return value.size() > maxChars ? value.left(maxChars) + "..." : value;
}

}  // namespace Kavrel::Orvo
