#include "cloud/client/CirraneService.h"

#include "cloud/client/OauthClient.h"
#include "cloud/client/StorageClient.h"

namespace Kavrel::Orvo::Cirrane {

CirraneService::CirraneService(FrameLoop& frames, ThreadHelper& background, QUrl const& apiEndpoint,
                               QString const& appClientId, Organization& organization)
    : m_Background(background),
      m_Endpoint(apiEndpoint),
      m_AppClientId(appClientId),
      m_Organization(organization),
      m_Res(frames, apiEndpoint),
      m_Client(m_Res, appClientId),
      m_Files(frames, m_Client, m_Res.Resources) {
  m_Subscriptions.push_back(m_Res.StatusChanged.Subscribe([this] { OnTransportChanged(); }));
  m_Subscriptions.push_back(m_Res.Resources.Unsubscribed.Subscribe([this] { AccessLost(); }));
  m_Subscriptions.push_back(m_Res.Resources.ModelChanged.Subscribe([this](QString const& rid, auto const& values) {
    bool const isOurs = rid == CirraneClient::OrganizationRid(m_Organization.Id);
    if (isOurs && values.contains("name")) m_Organization.SetName(values["name"].toString());
  }));
}

void CirraneService::OnTransportChanged() {
  m_Files.Clear();
  m_Status = m_Res.IsConnected() ? ConnectionStatus::Connected : ConnectionStatus::NotConnected;
  ConnectionStatusChanged();
}

Routine CirraneService::SendCommandAsync(Routine command) {
  try {
    co_await command;
  } catch (ResError const& error) {
    std::string const original = error.what();
    if (error.Code == ResError::ConnectionError)
      std::throw_with_nested(CirraneConnectionException("Failed to connect to Cirrane. " + original));
    if (error.Code != ResError::AccessDenied) throw;
    AccessLost();
    std::throw_with_nested(CirraneAccessDeniedException("Access to Cirrane was denied. " + original));
  }
}

Routine CirraneService::GetPairingCredentials(PairingCredentials& credentials) {
  return SendCommandAsync(m_Client.GetPairingCredentials(credentials));
}

Routine CirraneService::GetRefreshTokenAsync(QUuid deviceCode, std::optional<RefreshToken>& token) {
  return SendCommandAsync(m_Client.GetRefreshTokenAsync(deviceCode, token));
}

Routine CirraneService::GetAccessTokenAsync(RefreshToken refreshToken, AccessToken& token, Result& result) {
  return Cirrane::GetAccessTokenAsync(m_Endpoint, m_AppClientId, std::move(refreshToken), token, result);
}

Routine CirraneService::GetAccountInfoAsync(AccountInfo& account) {
  return SendCommandAsync(m_Client.GetAccountInfoAsync(account));
}

Routine CirraneService::AuthorizeAsync(AccessToken token) {
  // Nothing may be uploaded while the list is incomplete.
  if (m_Status == ConnectionStatus::Authorized) OnTransportChanged();
  co_await SendCommandAsync(m_Client.AuthorizeAsync(token));
  co_await SendCommandAsync(m_Files.InitializeAsync());
  AccountInfo account;
  // Fails when the connection was lost meanwhile, so Authorized never follows NotConnected.
  co_await GetAccountInfoAsync(account);
  m_Organization.Id = account.Organization.Id;
  m_Organization.Key = account.Organization.Key;
  m_Organization.SetName(account.Organization.Name);
  m_Status = ConnectionStatus::Authorized;
  ConnectionStatusChanged();
}

Routine CirraneService::AddFileAsync(FileAddRequest file, QByteArray md5, Result& result) {
  if (m_Files.DoesFileExistInCloud(md5)) {
    result = {ErrorType::FileExists, "A file with identical content already exists"};
    co_return;
  }
  FileUploadResource upload;
  co_await SendCommandAsync(m_Client.AddFileAsync(file, upload));
  if (upload.IsUploaded) {
    result = {ErrorType::FileExists, "A file with the same name already exists"};
    co_return;
  }
  co_await UploadFileAsync(m_Endpoint, upload, file.FilePath, result);
  if (result.IsSuccess()) co_await Seconds(FileUploadThrottle);
}

Routine CirraneService::GetFileAsync(QUuid fileId, QString destinationPath, bool overWrite) {
  QUrl url;
  co_await SendCommandAsync(m_Client.GetDownloadUrlAsync(fileId, url));
  co_await DownloadFileAsync(m_Background, m_Endpoint, url, destinationPath, overWrite);
}

}  // namespace Kavrel::Orvo::Cirrane
