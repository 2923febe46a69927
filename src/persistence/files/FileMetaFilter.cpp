#include "persistence/files/FileMetaFilter.h"

#include <algorithm>

namespace Kavrel::Orvo {

bool FileMetaFilter::PassesFilter(FileMeta const& meta) const {
  auto const isThere = [&meta](QString const& tag) { return meta.Tags.contains(tag); };
  return (m_Any.isEmpty() || std::ranges::any_of(m_Any, isThere)) && std::ranges::all_of(m_All, isThere);
}

}  // namespace Kavrel::Orvo
