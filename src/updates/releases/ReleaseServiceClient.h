#pragma once

#include <QUrl>

#include "platform/Routine.h"

class QNetworkAccessManager;
class QNetworkRequest;

namespace Kavrel::Orvo {

// Sends GET requests over HTTPS. The token goes to the configured server only, whatever address or redirect the
// service names.
class ReleaseServiceClient {
 public:
  static constexpr int MaxRedirects = 5;
  static constexpr int SilenceTimeout = 60'000;  // ms

  using Receiver = std::function<void(QByteArray const& block)>;

  ReleaseServiceClient(QString const& baseAddress, QString const& apiToken);
  ~ReleaseServiceClient();

  bool IsSetUp() const;
  QUrl UrlOf(QString const& path) const;
  // Hands the body to the receiver as it arrives. Throws UpdateError, also for a body of more than `limit` bytes.
  Routine Get(QUrl url, qint64 limit, Receiver receive);

 private:
  QNetworkRequest RequestFor(QUrl const& url) const;

  QUrl const m_Base;
  QByteArray const m_Token;
  std::unique_ptr<QNetworkAccessManager> m_Network;  // made at the first request
};

// Whether any network adapter is up, wired or wireless.
bool IsConnectedToNetwork();

}  // namespace Kavrel::Orvo
