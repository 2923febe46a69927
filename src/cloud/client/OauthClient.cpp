#include "cloud/client/OauthClient.h"

#include "cloud/WithoutTokens.h"
#include "cloud/client/HttpRequest.h"
#include "email/Json.h"
#include "email/LimitAnswer.h"

namespace Kavrel::Orvo::Cirrane {
namespace {

Result ReadTokenAnswer(HttpRequest const& http, AccessToken& token) {
  QByteArray const body = http.Reply->readAll();
  if (!http.IsSuccess()) {
    return {
        http.Status() == 403 ? ErrorType::RefreshTokenRevokedOrExpired : ErrorType::OAuthError,
        QString::number(http.Status()) + ' ' + http.Reason() + ". " + WithoutTokens(QString::fromUtf8(body)).left(300)};
  }
  if (body.trimmed().isEmpty() || body.trimmed() == "null") {
    return {ErrorType::AccessTokenError, "The JSON Access Token payload was empty"};
  }
  QJsonDocument const json = QJsonDocument::fromJson(body);
  if (!json.isObject()) return {ErrorType::OAuthError, "The answer is no JSON object"};
  token = AccessToken::FromJson(json.object());
  return {};
}

void PostTokenRequest(HttpRequest& http, QString const& appClientId, RefreshToken const& refreshToken) {
  http.Request.setRawHeader("Accept", "application/json");
  http.Request.setRawHeader("Content-Type", "application/json");
  http.Reply.reset(http.Network.post(http.Request, JsonObject({{"refresh_token", JsonString(refreshToken.Token)},
                                                               {"client_id", JsonString(appClientId)},
                                                               {"grant_type", JsonString("refresh_token")}})));
  LimitAnswer(*http.Reply);
}

}  // namespace

Routine GetAccessTokenAsync(QUrl endpoint, QString appClientId, RefreshToken refreshToken, AccessToken& token,
                            Result& result) {
  try {
    HttpRequest http(QUrl(refreshToken.TokenEndpoint), endpoint);
    PostTokenRequest(http, appClientId, refreshToken);
    co_await http.Finish();
    result = ReadTokenAnswer(http, token);
  } catch (CirraneException const& error) {
    result = {ErrorType::OAuthError, QString::fromUtf8(error.what()), std::current_exception()};
  }
}

}  // namespace Kavrel::Orvo::Cirrane
