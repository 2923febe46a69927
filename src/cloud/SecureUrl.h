#pragma once

#include <QHostAddress>
#include <QUrl>

namespace Kavrel::Orvo::Cirrane {

// The plain form is for tests, on loopback only.
inline bool IsPlainOnLoopback(QUrl const& url, QString const& plainScheme) {
  return url.scheme() == plainScheme && QHostAddress(url.host()).isLoopback();
}

// The endpoint that the installation names.
inline bool IsSecureEndpoint(QUrl const& endpoint) {
  return endpoint.isValid() && !endpoint.host().isEmpty() &&
         (endpoint.scheme() == "wss" || IsPlainOnLoopback(endpoint, "ws"));
}

// An address that the service at the endpoint names. A real service must not make the display unit talk to other
// programs on it.
inline bool IsSecureAddress(QUrl const& url, QUrl const& endpoint) {
  return url.isValid() && !url.host().isEmpty() &&
         (url.scheme() == "https" || (IsPlainOnLoopback(url, "http") && IsPlainOnLoopback(endpoint, "ws")));
}

}  // namespace Kavrel::Orvo::Cirrane
