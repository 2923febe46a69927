#pragma once

#include <QHostAddress>
#include <QUrl>

namespace Kavrel::Orvo::Cirrane {

// Whether the URL has the encrypted form of the scheme ("http" or "ws"). The plain form is allowed on loopback only.
inline bool IsSecureUrl(QUrl const& url, QString const& plainScheme) {
  if (!url.isValid() || url.host().isEmpty()) return false;
  return url.scheme() == plainScheme + 's' || (url.scheme() == plainScheme && QHostAddress(url.host()).isLoopback());
}

}  // namespace Kavrel::Orvo::Cirrane
