#include "foundation/types/Prefix.h"

#include <limits>

namespace Kavrel::Orvo::Prefix {

QString IndexToPrefix(int index) {
  QString label;
  for (; index >= 0; index = index / 26 - 1) label.prepend(QChar('A' + index % 26));
  return label;
}

int PrefixToIndex(QStringView prefix) {
  qint64 count = 0;
  for (QChar const letter : prefix) {
    if (letter < 'A' || letter > 'Z') return -1;
    count = count * 26 + (letter.unicode() - 'A' + 1);
    if (count > std::numeric_limits<int>::max()) return -1;
  }
  return static_cast<int>(count) - 1;
}

}  // namespace Kavrel::Orvo::Prefix
