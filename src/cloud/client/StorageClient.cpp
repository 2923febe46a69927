#include "cloud/client/StorageClient.h"

#include <QFile>
#include <QRegularExpression>
#include <QScopeGuard>

#include "cloud/SecureUrl.h"
#include "cloud/client/HttpRequest.h"
#include "email/LimitAnswer.h"
#include "foundation/ThreadHelper.h"
#include "platform/Files.h"

namespace Kavrel::Orvo::Cirrane {
namespace {

// Method and headers come from outside; a line break in them would change the request.
QByteArray CheckedForRequest(QString const& text, char const* pattern) {
  if (!QRegularExpression(QRegularExpression::anchoredPattern(pattern)).match(text).hasMatch()) {
    throw CirraneException("The upload has an invalid method or header");
  }
  return text.toUtf8();
}

}  // namespace

Routine UploadFileAsync(QUrl endpoint, FileUploadResource upload, QString path, Result& result) {
  QFile file(path);
  if (!file.open(QIODevice::ReadOnly)) throw FileError(path, file.errorString());
  HttpRequest http(upload.UploadUrl, endpoint);
  // On a slow line, the system takes the whole file at once and needs minutes to send it.
  http.Request.setTransferTimeout(300'000);
  for (auto const& [name, value] : upload.UploadHeaders) {
    http.Request.setRawHeader(CheckedForRequest(name, R"([\w!#$%&'*+.^`|~-]+)"),
                              CheckedForRequest(value, R"([^\r\n\x00]*)"));
  }
  http.Request.setHeader(QNetworkRequest::ContentLengthHeader, file.size());
  // Unlike post(), this adds no content type, which a signed address may refuse.
  http.Reply.reset(
      http.Network.sendCustomRequest(http.Request, CheckedForRequest(upload.UploadMethod, "[A-Z]+"), &file));
  LimitAnswer(*http.Reply);
  co_await http.Finish();
  result = {};
  if (!http.IsSuccess()) result = {ErrorType::FileUploadFailed, http.Reason()};
}

Routine DownloadFileAsync(ThreadHelper& background, QUrl endpoint, QUrl url, QString destinationPath, bool overWrite) {
  if (url.isEmpty()) throw CirraneException("Missing argument: url");
  if (destinationPath.trimmed().isEmpty()) throw CirraneException("Missing argument: destinationPath");
  QFile part(destinationPath + '.' + QUuid::createUuid().toString(QUuid::Id128).first(6) + ".part");
  if (!part.open(QIODevice::WriteOnly | QIODevice::NewOnly)) throw FileError(destinationPath, part.errorString());
  auto const removePart = qScopeGuard([&part] { part.remove(); });
  QString writeError;

  HttpRequest http(url, endpoint);
  http.Request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::UserVerifiedRedirectPolicy);
  http.Reply.reset(http.Network.get(http.Request));
  http.Reply->setReadBufferSize(1 << 20);
  QNetworkReply* const reply = http.Reply.get();
  QObject::connect(reply, &QNetworkReply::redirected, [reply, endpoint](QUrl const& target) {
    IsSecureAddress(target, endpoint) ? reply->redirectAllowed() : reply->abort();
  });
  QObject::connect(reply, &QNetworkReply::readyRead, [&] {
    if (IsPage(*reply)) return;  // Finish() refuses it
    QByteArray const bytes = reply->readAll();
    if (http.IsSuccess() && part.write(bytes) == bytes.size()) return;
    if (http.IsSuccess()) writeError = part.errorString();
    QMetaObject::invokeMethod(reply, &QNetworkReply::abort, Qt::QueuedConnection);
  });
  co_await Until([reply] { return reply->isFinished(); });
  if (!writeError.isEmpty()) throw FileError(destinationPath, writeError);
  co_await http.Finish();
  if (!http.IsSuccess()) throw CirraneException("The download failed with status " + std::to_string(http.Status()));
  if (!part.flush()) throw FileError(destinationPath, part.errorString());
  part.close();

  Routine syncing = background.Finish([path = part.fileName()] { SyncFile(path); });
  co_await syncing;
  if (!overWrite && QFile::exists(destinationPath)) throw FileError(destinationPath, "exists already");
  ReplaceFile(destinationPath, part.fileName());
}

}  // namespace Kavrel::Orvo::Cirrane
