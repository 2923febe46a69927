#pragma once

#include <stdexcept>

#include "gui/framework/ObjectListModel.h"

namespace Kavrel::Orvo {

// Inserts each new view model in the order of operator<. The list is not sorted again when one of them changes.
template <class T>
class SortedObservableCollection : public ObjectListModel<T> {
 public:
  // Throws for a duplicate.
  T& Add(std::unique_ptr<T> row) {
    auto const next = std::ranges::find_if(*this, [&](auto const& other) { return !(*other < *row); });
    if (next != this->end() && !(*row < **next)) throw std::logic_error("Cannot insert duplicated items");
    return ObjectListModel<T>::Insert(static_cast<int>(next - this->begin()), std::move(row));
  }
  // The index is ignored.
  T& Insert(int, std::unique_ptr<T> row) { return Add(std::move(row)); }
};

}  // namespace Kavrel::Orvo
