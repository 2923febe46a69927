#pragma once

#include <vector>

#include "foundation/types/Enumerations.h"

namespace Kavrel::Orvo {

class FileItemVM;

enum class SortType { Type, Name, Date };

// Date when the user has never sorted.
SortType GetSortType(SortOption option);
bool IsDescending(SortOption option);
// After the user has chosen a type: ascending, or descending when it is ascending by that type already.
SortOption GetSortOption(SortType type, SortOption current);

// Rows with equal keys keep their order.
void SortList(std::vector<FileItemVM*>& rows, SortOption option);

}  // namespace Kavrel::Orvo
