#pragma once

#include <QRegularExpression>

namespace Kavrel::Orvo::Cirrane {

// A text of the service, for the log. It may repeat a token that it refuses, or a part of it, so long words with digits
// or capital letters are left out. Names such as "RefreshTokenRevoked" stay.
inline QString WithoutTokens(QString text) {
  static QRegularExpression const token(R"((?<![\w.~+/=%\\-])(?=[\w.~+/=%\\-]*[A-Z\d]))"
                                        R"((?!(?:[A-Z]?[a-z]{2,}+[._-]?)++(?![\w.~+/=%\\-])))"  // not a name
                                        R"([\w.~+/=%\\-]{20,})");
  return text.replace(token, "...");
}

}  // namespace Kavrel::Orvo::Cirrane
