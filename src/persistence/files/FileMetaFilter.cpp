#include "persistence/files/FileMetaFilter.h"

#include <algorithm>

namespace Kavrel::Orvo {

bool FileMetaFilter::PassesFilter(FileMeta const& meta) const {
  auto const isThere = [&meta](QString const& tag) { return meta.Tags.contains(tag); };
  return std::ranges::all_of(
      m_Tags, [&](QStringList const& tags) { return tags.isEmpty() || std::ranges::any_of(tags, isThere); });
}

}  // namespace Kavrel::Orvo
