#include "programs/framework/dialogs/CodeScanner.h"

namespace Kavrel::Orvo {

QString CodeText(QString const& scanned) {
  constexpr int LongestCode = 500;
  // Industrial codes separate their parts by control characters, which no document can hold.
  QString text = scanned.simplified().left(LongestCode);
  text.removeIf([](QChar character) { return character < u' '; });
  return text;
}

}  // namespace Kavrel::Orvo
