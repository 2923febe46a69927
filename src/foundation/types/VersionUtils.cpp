#include "foundation/types/VersionUtils.h"

#include <algorithm>
#include <limits>
#include <stdexcept>
#include <vector>

namespace Kavrel::Orvo::VersionUtils {
namespace {

// "2.3.1-beta" gives 2, 3, 1. Fewer than two numbers give an empty list. The text may come from a damaged file: a
// number that is too large counts as the highest.
std::vector<quint32> Numbers(QString const& version) {
  constexpr quint64 highest = std::numeric_limits<quint32>::max();
  std::vector<quint32> numbers;
  qsizetype i = 0;
  auto const isDigit = [&](qsizetype at) { return at < version.size() && version[at] >= '0' && version[at] <= '9'; };
  while (isDigit(i)) {
    quint64 number = 0;
    for (; isDigit(i); ++i) number = std::min(highest, number * 10 + (version[i].unicode() - '0'));
    numbers.push_back(static_cast<quint32>(number));
    if (i < version.size() && version[i] == '.')
      ++i;
    else
      break;
  }
  return numbers.size() < 2 ? std::vector<quint32>() : numbers;
}

}  // namespace

bool IsCompatible(QString const& baseVersion, QString const& compatibleWithVersion) {
  if (baseVersion.isEmpty()) throw std::invalid_argument("baseVersion must not be empty.");
  if (compatibleWithVersion.isEmpty()) throw std::invalid_argument("compatibleWithVersion must not be empty.");
  auto base = Numbers(baseVersion);
  auto other = Numbers(compatibleWithVersion);
  auto const common = std::min(base.size(), other.size());
  base.resize(common);
  other.resize(common);
  return base >= other;
}

}  // namespace Kavrel::Orvo::VersionUtils
