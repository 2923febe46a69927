#pragma once

#include "cloud/client/Records.h"
#include "cloud/client/ResourceIdProcessor.h"
#include "cloud/res/ResClient.h"

namespace Kavrel::Orvo::Cirrane {

// Every cloud operation as a request of the RES client: the only place that knows resource ids, methods and
// parameters. Results come back through the last parameter. Failures throw ResError or CirraneException.
class CirraneClient {
 public:
  CirraneClient(ResClient& res, QString oauthClientId) : m_Res(res), m_OauthClientId(std::move(oauthClientId)) {}

  Routine GetPairingCredentials(PairingCredentials& credentials);
  // Empty while the user has not confirmed the code, and when the answer is late.
  Routine GetRefreshTokenAsync(QUuid deviceCode, std::optional<RefreshToken>& token);
  Routine AuthorizeAsync(AccessToken token);
  // The organisation stays subscribed.
  Routine GetAccountInfoAsync(AccountInfo& account);
  Routine SubscribeFileSetAsync(int offset, int limit, QString& rid);
  // Asks for resources that could not be loaded: the service loads them only once none of those that list them is
  // subscribed.
  Routine SubscribeAgainAsync(QStringList rids);
  Routine AddFileAsync(FileAddRequest file, FileUploadResource& upload);
  Routine GetDownloadUrlAsync(QUuid fileId, QUrl& url);

  static QString OrganizationRid(QUuid const& id) { return Rid(ResourceIdProcessor::Org, id); }

 private:
  static QString Rid(char const* pattern, QUuid const& id) {
    return "v1." + ResourceIdProcessor::ReplaceParam(pattern, id.toString(QUuid::WithoutBraces));
  }
  Routine SubscribeModel(QString rid, QJsonObject& model);

  ResClient& m_Res;
  QString const m_OauthClientId;
  QUuid m_PairingId;
};

}  // namespace Kavrel::Orvo::Cirrane
