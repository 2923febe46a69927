#include "cloud/client/Records.h"

#include <QFileInfo>
#include <QJsonDocument>

#include "platform/EnumName.h"

namespace Kavrel::Orvo::Cirrane {
namespace {

QUuid GuidOf(QJsonValue const& value) { return QUuid::fromString(value.toString()); }

// From an object, or from a text that holds one.
std::map<QString, QString> TextsOf(QJsonValue const& value) {
  QJsonObject const object =
      value.isString() ? QJsonDocument::fromJson(value.toString().toUtf8()).object() : value.toObject();
  std::map<QString, QString> texts;
  for (QString const& key : object.keys()) texts[key] = object[key].toString();
  return texts;
}

QJsonValue MemberInAnyCase(QJsonObject const& object, QString const& name) {
  for (QString const& key : object.keys()) {
    if (key.compare(name, Qt::CaseInsensitive) == 0) return object[key];
  }
  return {};
}

}  // namespace

PairingCredentials PairingCredentials::FromJson(QJsonValue const& json) {
  return {GuidOf(json["device_code"]), json["user_code"].toString(), QUrl(json["verification_uri"].toString()),
          json["expires_in"].toInt()};
}

RefreshToken RefreshToken::FromJson(QJsonValue const& json) {
  return {json["refresh_token"].toString(), json["token_type"].toString(), json["tokenUrl"].toString()};
}

AccessToken AccessToken::FromJson(QJsonValue const& json) {
  return {json["access_token"].toString(), json["id_token"].toString(),   json["scope"].toString(),
          json["expires_in"].toInt(),      json["token_type"].toString(), json["refresh_token"].toString(),
          QDateTime::currentDateTime()};
}

PairingInfo PairingInfo::FromJson(QJsonValue const& json) {
  PairingInfo client;
  client.Id = GuidOf(json["id"]);
  ApplyChange(client, json.toObject());
  return client;
}

void ApplyChange(PairingInfo& client, QJsonObject const& values) {
  if (values.contains("name")) client.Name = values["name"].toString();
  if (values.contains("orgId")) client.OrganizationId = GuidOf(values["orgId"]);
  if (values.contains("isAssigned")) client.IsAssigned = values["isAssigned"].toBool();
}

OrganizationResource OrganizationResource::FromJson(QJsonValue const& json) {
  return {GuidOf(json["id"]), json["name"].toString(), json["key"].toString()};
}

QJsonObject FileAddRequest::ToJson() const {
  QJsonObject tags;
  for (auto const& [key, value] : Tags) tags[key] = value;
  return {{"Name", QFileInfo(FilePath).fileName()},
          {"FilePath", FilePath},
          {"ApplicationType", EnumName(ApplicationType)},
          {"Tags", tags},
          {"CreateDate", Created.toOffsetFromUtc(Created.offsetFromUtc()).toString(Qt::ISODateWithMs)}};
}

FileUploadResource FileUploadResource::FromJson(QJsonObject const& json) {
  auto const member = [&json](char const* name) { return MemberInAnyCase(json, name); };
  QJsonValue const method = member("UploadMethod");  // "PUT" or {"Method": "PUT"}
  return {member("IsUploaded").toBool(),
          GuidOf(member("FileId")),
          member("FileName").toString(),
          QUrl(member("UploadUrl").toString()),
          TextsOf(member("UploadHeaders")),
          (method.isObject() ? MemberInAnyCase(method.toObject(), "Method") : method).toString().toUpper()};
}

CirraneFileInfo FileInfoFromJson(QJsonValue const& json) {
  CirraneFileInfo file{GuidOf(json["id"]),
                       {},
                       QDateTime::fromString(json["createDate"].toString(), Qt::ISODateWithMs).toLocalTime(),
                       TextsOf(json["tags"]),
                       json["applicationType"].toString(),
                       GuidOf(json["clientId"])};
  ApplyChange(file, json.toObject());
  return file;
}

void ApplyChange(CirraneFileInfo& file, QJsonObject const& values) {
  if (values.contains("name")) file.Name = values["name"].toString();
  if (values.contains("contentHash")) file.ContentHash = values["contentHash"].toString().toUtf8();
  if (values.contains("size")) file.Size = values["size"].toInteger();
}

}  // namespace Kavrel::Orvo::Cirrane
