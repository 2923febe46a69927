#include "cloud/client/HttpRequest.h"

#include <QMetaEnum>

#include "cloud/SecureUrl.h"
#include "cloud/client/Records.h"

namespace Kavrel::Orvo::Cirrane {

HttpRequest::HttpRequest(QUrl const& url, QUrl const& endpoint) : Request(url) {
  if (!IsSecureAddress(url, endpoint)) throw CirraneException("The address is not an https address");
  Request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
  Request.setTransferTimeout(60'000);
}

Routine HttpRequest::Finish() {
  co_await Until([this] { return Reply->isFinished(); });
  // A success status is also reported for an answer that was cut short.
  if (Status() != 0 && (!IsSuccess() || Reply->error() == QNetworkReply::NoError)) co_return;
  char const* const name = QMetaEnum::fromType<QNetworkReply::NetworkError>().valueToKey(Reply->error());
  throw CirraneConnectionException(std::string("The request failed: ") + (name ? name : ""));
}

}  // namespace Kavrel::Orvo::Cirrane
