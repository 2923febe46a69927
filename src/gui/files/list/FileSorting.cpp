#include "gui/files/list/FileSorting.h"

#include <QCollator>
#include <algorithm>

#include "foundation/types/ProgramTypeExtensions.h"
#include "gui/files/list/FileItemVM.h"

namespace Kavrel::Orvo {
namespace {

// The measurements keep their order in both directions, and only the other files move.
std::pair<qsizetype, int> TypePosition(FileMeta const& meta, bool isDescending) {
  using enum FileType;
  static QList const ascending{Excel, Image, Pdf, Measurement, Invalid};
  static QList const descending{Measurement, Pdf, Image, Excel, Invalid};
  return {(isDescending ? descending : ascending).indexOf(meta.Type),
          meta.Program ? FactsOf(*meta.Program).FilePosition : 0};
}

template <class Key>
void SortRowsBy(std::vector<FileItemVM*>& rows, bool isDescending, Key const& keyOf) {
  std::vector<std::pair<std::invoke_result_t<Key, FileEntry const&>, FileItemVM*>> keyed;
  for (FileItemVM* const row : rows) keyed.emplace_back(keyOf(row->File), row);
  std::ranges::stable_sort(
      keyed, [&](auto const& a, auto const& b) { return isDescending ? b.first < a.first : a.first < b.first; });
  std::ranges::transform(keyed, rows.begin(), [](auto const& entry) { return entry.second; });
}

}  // namespace

SortType GetSortType(SortOption option) {
  if (option == SortOption::NameAsc || option == SortOption::NameDesc) return SortType::Name;
  if (option == SortOption::TypeAsc || option == SortOption::TypeDesc) return SortType::Type;
  return SortType::Date;
}

bool IsDescending(SortOption option) {
  return option == SortOption::DateDesc || option == SortOption::NameDesc || option == SortOption::TypeDesc;
}

SortOption GetSortOption(SortType type, SortOption current) {
  using enum SortOption;
  if (type == SortType::Name) return current == NameAsc ? NameDesc : NameAsc;
  if (type == SortType::Type) return current == TypeAsc ? TypeDesc : TypeAsc;
  return current == DateAsc ? DateDesc : DateAsc;
}

void SortList(std::vector<FileItemVM*>& rows, SortOption option) {
  bool const isDescending = IsDescending(option);
  switch (GetSortType(option)) {
    case SortType::Type:
      return SortRowsBy(rows, false, [&](FileEntry const& file) { return TypePosition(file.Meta, isDescending); });
    case SortType::Name: {
      QCollator collator{QLocale(QLocale::English)};  // the same order in every language
      collator.setNumericMode(true);
      return SortRowsBy(rows, isDescending, [&](FileEntry const& file) { return collator.sortKey(file.Name); });
    }
    case SortType::Date:
      return SortRowsBy(rows, isDescending, [](FileEntry const& file) { return file.Date.toMSecsSinceEpoch(); });
  }
}

}  // namespace Kavrel::Orvo
