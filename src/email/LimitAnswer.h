#pragma once

#include <QNetworkReply>

namespace Kavrel::Orvo {

// Ends a request once more than 1 MB of its answer has come: that of a broken service may never end. For requests whose
// answer is read when it is complete. Qt 6.4 ignores setReadBufferSize() unless the request is a GET.
inline void LimitAnswer(QNetworkReply& reply) {
  constexpr qint64 MaxSize = 1 << 20;
  QObject::connect(&reply, &QNetworkReply::readyRead, &reply, [&reply] {
    if (reply.bytesAvailable() > MaxSize) reply.abort();
  });
}

// Whether a page is waiting to be read. The services send none: a company's filter or a guest network answers with one
// in their place, with any status.
inline bool IsPage(QNetworkReply const& reply) {
  QString const type = reply.header(QNetworkRequest::ContentTypeHeader).toString();
  return reply.bytesAvailable() > 0 && type.startsWith("text/html", Qt::CaseInsensitive);
}

}  // namespace Kavrel::Orvo
