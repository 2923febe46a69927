#include "foundation/texts/TextFile.h"

#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo {

TextFile ReadTextFile(QByteArray const& content) {
  TextFile file;
  int number = 0;
  for (auto const& line : QString::fromUtf8(content).split('\n')) {
    ++number;
    auto const trimmed = QStringView(line).trimmed();
    if (trimmed.isEmpty() || trimmed.startsWith('#')) continue;
    auto const sign = trimmed.indexOf('=');
    QString const key = trimmed.left(sign < 0 ? 0 : sign).trimmed().toString();
    if (key.isEmpty()) {
      file.Problems << Format(u"line {0} is not \"key = text\"", number);
    } else if (file.Texts.contains(key)) {
      file.Problems << Format(u"line {0}: {1} is defined twice", number, key);
    } else {
      file.Texts.insert(key, trimmed.mid(sign + 1).trimmed().toString().replace("\\n", "\n"));
    }
  }
  return file;
}

}  // namespace Kavrel::Orvo
