#include "gui/framework/display/TextFlow.h"

#include <QRegularExpression>

namespace Kavrel::Orvo {

QVariantList TextFlowParts::Split(QString const& text) {
  // A whole tag, a single sign, or a word.
  static QRegularExpression const part(
      "<icon>(?<icon>[^<>]*)</icon>|<(?<name>[^<>= ]+)=(?<value>[^<>= ]+)>|[<>=]|[^<>= ]+");
  QVariantList parts;
  for (auto const& match : part.globalMatch(text)) {
    if (match.hasCaptured(u"icon")) {
      parts << QVariantMap{{"icon", match.captured(u"icon")}};
    } else if (match.hasCaptured(u"name")) {
      if (match.capturedView(u"name") == u"icon") parts << QVariantMap{{"icon", match.captured(u"value")}};
    } else if (match.capturedView() != u"<") {
      parts << QVariantMap{{"text", match.captured()}};
    }
  }
  return parts;
}

}  // namespace Kavrel::Orvo
