#include "gui/framework/display/NumericText.h"

#include <QRegularExpression>

namespace Kavrel::Orvo {

QString NumericText::WithMinus(QString text) {
  static QRegularExpression const minus(QStringLiteral("(?<![\\w.])-(?=[\\d.])"));
  return text.replace(minus, QStringLiteral("\u2212"));
}

QString NumericText::Prune(QString text, bool isInteger, bool negatable) {
  bool const isNegative = negatable && text.count('-') % 2 == 1;
  text = text.remove('-').trimmed();
  if (!text.isEmpty()) {
    bool isNumber = false;
    if (isInteger)
      text.toLongLong(&isNumber);
    else
      text.toDouble(&isNumber);
    if (!isNumber) return {};
  }
  return isNegative ? '-' + text : text;
}

}  // namespace Kavrel::Orvo
