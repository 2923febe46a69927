#pragma once

#include <algorithm>
#include <span>
#include <stdexcept>
#include <vector>

namespace Kavrel::Orvo {

// The element at the index; the first one for an index below the list, the last one beyond it.
template <class T>
T const& ClampGet(std::vector<T> const& list, int index) {
  if (list.empty()) throw std::out_of_range("ClampGet of an empty list");
  return list[static_cast<std::size_t>(std::clamp(index, 0, static_cast<int>(list.size()) - 1))];
}

// Shortens a list to the wanted length: it is divided into that many groups of neighbours, and `fold` (a function from
// std::span<T const> to T) makes one element of each. Where they can't be equal, the first ones are longer by one.
template <class T, class Fold>
void Decimate(std::vector<T>& list, std::size_t desiredLength, Fold fold) {
  if (desiredLength >= list.size()) return;
  if (desiredLength == 0) throw std::invalid_argument("Decimate to nothing");
  std::size_t const length = list.size() / desiredLength;
  std::size_t const longer = list.size() % desiredLength;
  std::size_t start = 0;
  for (std::size_t i = 0; i < desiredLength; ++i) {
    std::size_t const count = length + (i < longer ? 1 : 0);
    list[i] = fold(std::span<T const>(list).subspan(start, count));  // a group never starts before its result
    start += count;
  }
  list.erase(list.begin() + static_cast<std::ptrdiff_t>(desiredLength), list.end());
}

}  // namespace Kavrel::Orvo
