#include "cloud/client/CirraneClient.h"

namespace Kavrel::Orvo::Cirrane {

Routine CirraneClient::GetPairingCredentials(PairingCredentials& credentials) {
  QJsonObject const request{{"client_id", m_OauthClientId}};
  QJsonValue answer;
  co_await m_Res.Call("call.v1.credentials.code", request, answer);
  credentials = PairingCredentials::FromJson(answer);
  if (credentials.UserCode.isEmpty() || credentials.ExpiresInSeconds <= 0) throw CirraneException("No pairing code");
}

Routine CirraneClient::GetRefreshTokenAsync(QUuid deviceCode, std::optional<RefreshToken>& token) {
  QJsonObject const request{{"device_code", deviceCode.toString(QUuid::WithoutBraces)}, {"client_id", m_OauthClientId}};
  QJsonValue answer;
  try {
    co_await m_Res.Call("call.v1.credentials.token", request, answer);
  } catch (ResError const& error) {
    QJsonValue const key = error.Data["translationKey"];
    if (key != "authorizationpending" && key != "entitynotfound" && error.Code != ResError::Timeout) throw;
  }
  token = RefreshToken::FromJson(answer);
  if (token->Token.isEmpty()) token.reset();
}

Routine CirraneClient::AuthorizeAsync(AccessToken token) {
  QJsonObject const request{{"Authorization", token.TokenType + ' ' + token.Token}};
  QJsonValue answer;
  co_await m_Res.Call("auth.token.jwt", request, answer);
  QUuid const id = QUuid::fromString(answer.toString());
  if (id.isNull()) throw CirraneException("The authorisation returned no client id");
  m_PairingId = id;
}

Routine CirraneClient::SubscribeModel(QString rid, QJsonObject& model) {
  co_await m_Res.Subscribe(rid);
  auto const found = m_Res.Resources.Model(rid);
  if (!found) throw CirraneException(("No model at " + rid).toStdString());
  model = *found;
}

Routine CirraneClient::GetAccountInfoAsync(AccountInfo& account) {
  QJsonObject client, organization;
  QString const rid = Rid(ResourceIdProcessor::Client, m_PairingId);
  co_await SubscribeModel(rid, client);
  m_Res.Unsubscribe(rid);
  PairingInfo const pairing = PairingInfo::FromJson(client);
  co_await SubscribeModel(OrganizationRid(pairing.OrganizationId), organization);
  account = {pairing, OrganizationResource::FromJson(organization)};
}

Routine CirraneClient::SubscribeFileSetAsync(int offset, int limit, QString& rid) {
  rid = Rid(ResourceIdProcessor::Files, m_PairingId) + QString("?offset=%1&limit=%2").arg(offset).arg(limit);
  return m_Res.Subscribe(rid);
}

Routine CirraneClient::SubscribeAgainAsync(QStringList rids) {
  for (QString const& rid : rids) m_Res.Unsubscribe(rid);
  for (QString const& rid : rids) co_await m_Res.Subscribe(rid);
}

Routine CirraneClient::AddFileAsync(FileAddRequest file, FileUploadResource& upload) {
  QJsonValue answer;
  co_await m_Res.Call("call." + Rid(ResourceIdProcessor::Files, m_PairingId) + ".new", file.ToJson(), answer);
  upload = FileUploadResource::FromJson(answer.toObject());
}

Routine CirraneClient::GetDownloadUrlAsync(QUuid fileId, QUrl& url) {
  QString const file = ResourceIdProcessor::ReplaceParams(
      ResourceIdProcessor::File,
      {{"clientId", m_PairingId.toString(QUuid::WithoutBraces)}, {"fileId", fileId.toString(QUuid::WithoutBraces)}});
  QJsonValue answer;
  co_await m_Res.Call("call.v1." + file + ".getFileDownloadUri", QJsonObject(), answer);
  url = QUrl(answer.toString());
}

}  // namespace Kavrel::Orvo::Cirrane
