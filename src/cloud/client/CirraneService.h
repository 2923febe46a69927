#pragma once

#include "cloud/client/FileService.h"

namespace Kavrel::Orvo {
class ThreadHelper;
}

namespace Kavrel::Orvo::Cirrane {

// The cloud client for one endpoint: it keeps the connection status, the file list and the organisation. Commands throw
// CirraneConnectionException when the service cannot be reached and CirraneAccessDeniedException when it refuses, with
// the original error nested; other errors pass unchanged. Routines that run its commands must be stopped before it is
// destroyed.
class CirraneService {
 public:
  CirraneService(FrameLoop& frames, ThreadHelper& background, QUrl const& apiEndpoint, QString const& appClientId,
                 Organization& organization);

  void ConnectAsync() { m_Res.Connect(); }
  void DisconnectAsync() { m_Res.Disconnect(); }
  bool IsConnecting() const { return m_Res.IsConnecting(); }
  Cirrane::ConnectionStatus ConnectionStatus() const { return m_Status; }

  Routine GetPairingCredentials(PairingCredentials& credentials);
  Routine GetRefreshTokenAsync(QUuid deviceCode, std::optional<RefreshToken>& token);
  Routine GetAccessTokenAsync(RefreshToken refreshToken, AccessToken& token, Result& result);
  // The status becomes Authorized once the file list and the organisation are loaded.
  Routine AuthorizeAsync(AccessToken token);
  Routine GetAccountInfoAsync(AccountInfo& account);

  std::vector<CirraneFileInfo> const& Files() const { return m_Files.Files(); }
  Event<>& FilesChanged() { return m_Files.FilesChanged; }
  // FileExists when the cloud has a file of that content or name. The caller runs one upload at a time.
  Routine AddFileAsync(FileAddRequest file, QByteArray md5, Result& result);
  Routine GetFileAsync(QUuid fileId, QString destinationPath, bool overWrite);

  double FileUploadThrottle = 0.5;  // seconds of pause after each upload
  Event<> ConnectionStatusChanged;
  // The service has refused a command or ended a subscription: the access token may have expired.
  Event<> AccessLost;

 private:
  Routine SendCommandAsync(Routine command);
  void OnTransportChanged();

  ThreadHelper& m_Background;
  QUrl const m_Endpoint;
  QString const m_AppClientId;
  Organization& m_Organization;
  Cirrane::ConnectionStatus m_Status = ConnectionStatus::NotConnected;
  ResClient m_Res;
  CirraneClient m_Client;
  FileService m_Files;
  std::vector<Subscription> m_Subscriptions;
};

}  // namespace Kavrel::Orvo::Cirrane
