#pragma once

#include <QJsonObject>
#include <QUrl>
#include <optional>
#include <stdexcept>

#include "cloud/ICirraneFacade.h"

// The records that the layers of the cloud client exchange. FromJson accepts any JSON: missing members stay empty.
namespace Kavrel::Orvo::Cirrane {

struct CirraneException : std::runtime_error {
  using std::runtime_error::runtime_error;
};
struct CirraneConnectionException : CirraneException {
  using CirraneException::CirraneException;
};
struct CirraneAccessDeniedException : CirraneException {
  using CirraneException::CirraneException;
};

enum class ErrorType {
  Unknown,
  RefreshTokenRevokedOrExpired,
  FileExists,
  FileUploadFailed,
  AccessTokenError,
  OAuthError
};

// The outcome of an operation that can fail in an expected way.
struct Result {
  bool IsSuccess() const { return !ErrorType && !HasException() && ErrorMessage.isEmpty(); }
  bool HasException() const { return Exception != nullptr; }

  std::optional<Cirrane::ErrorType> ErrorType{};
  QString ErrorMessage{};
  std::exception_ptr Exception{};  // the original error
};

struct PairingCredentials {
  static PairingCredentials FromJson(QJsonValue const& json);

  QUuid DeviceCode;
  QString UserCode;
  QUrl VerificationUri;
  int ExpiresInSeconds = 0;
};

struct RefreshToken {
  static RefreshToken FromJson(QJsonValue const& json);

  QString Token;
  QString TokenType;
  QString TokenEndpoint;
};

struct AccessToken {
  static AccessToken FromJson(QJsonValue const& json);

  QString Token;
  QString IdToken;
  QString Scope;
  int ExpiresInSeconds = 0;
  QString TokenType;
  QString RefreshToken;  // when the endpoint has replaced it
  QDateTime Created;
};

// The display unit's client record.
struct PairingInfo {
  static PairingInfo FromJson(QJsonValue const& json);

  QUuid Id;
  QString Name;
  QUuid OrganizationId;
  bool IsAssigned = false;
};
// The id of a client record never changes.
void ApplyChange(PairingInfo& client, QJsonObject const& values);

struct OrganizationResource {
  static OrganizationResource FromJson(QJsonValue const& json);

  QUuid Id;
  QString Name;
  QString Key;
};

struct AccountInfo {
  Cirrane::PairingInfo PairingInfo;
  OrganizationResource Organization;
};

enum class ApplicationType { Undefined, Report, Image, Measurement, Template };

struct FileAddRequest {
  QJsonObject ToJson() const;

  QString FilePath;
  Cirrane::ApplicationType ApplicationType{};
  CloudTags Tags{};
  QDateTime Created{};
};

// Where and how the bytes of an added file are to be sent.
struct FileUploadResource {
  static FileUploadResource FromJson(QJsonObject const& json);

  bool IsUploaded = false;
  QUuid FileId;
  QString FileName;
  QUrl UploadUrl;
  std::map<QString, QString> UploadHeaders;
  QString UploadMethod;
};

CirraneFileInfo FileInfoFromJson(QJsonValue const& json);
// Only name, hash and size of a file can change.
void ApplyChange(CirraneFileInfo& file, QJsonObject const& values);

}  // namespace Kavrel::Orvo::Cirrane
