#pragma once

#include <QCryptographicHash>
#include <QPointer>
#include <QTcpServer>
#include <QTcpSocket>
#include <QUrlQuery>
#include <QUuid>

#include "cloud/tests/ResGateway.h"

namespace Kavrel::Orvo {

// The cloud service for tests, on loopback: RES API, token endpoint and file storage. It keeps what it gets. Each
// refresh token works once. All tokens and signatures contain Secret.
class CloudServer : public ResGateway {
 public:
  static constexpr char const* Secret = "s3cr3t";
  static constexpr char const* ClientId = "Nt4Gm8Xc2Qp6Wr1Zk5Bv9Hs3Ly7Fe0Dj";

  static QString NewId() { return QUuid::createUuid().toString(QUuid::WithoutBraces); }

  struct File {
    QString Name;
    std::optional<QByteArray> Content{};  // empty until it has arrived
    QJsonObject Request{};
    int Uploads = 0;
    QString Hash{};  // in place of the true one
    QString Id = NewId();
  };
  struct Account {
    QString Organization;
    std::vector<File> Files{};
    QString Id = NewId();  // of the client record, and of the organisation
  };
  struct HttpRequest {
    QString Head;  // the names of its headers may be in any case
    QByteArray Body;
  };

  CloudServer() {
    m_Http.listen(QHostAddress::LocalHost);
    QObject::connect(&m_Http, &QTcpServer::newConnection, [this] { AcceptHttp(); });
    TokenUrl = Address() + "/token";
    StorageUrl = Address();
  }

  QString Address() const { return "http://127.0.0.1:" + QString::number(m_Http.serverPort()); }
  // What a user does on the service's web site.
  void Confirm(QString const& userCode, Account& account) { m_Confirmed[userCode] = &account; }
  void RevokeTokens() { m_RefreshTokens.clear(); }
  QString NewRefreshToken(Account& account) {
    QString const token = QString("refresh-") + Secret + NewId();
    m_RefreshTokens[token] = &account;
    return token;
  }

  Account North{"North plant"};
  Account South{"South yard"};
  QString TokenUrl;
  QString StorageUrl;
  std::vector<HttpRequest> HttpRequests;
  // Every request has two steps, before and after it is carried out. All connections break at step DropAt.
  int Steps = 0;
  int DropAt = -1;
  // Answers in place of the service when it returns a whole HTTP answer; "hang" never answers, and "late" does so when
  // the test calls what is then in LateAnswers.
  std::function<QByteArray(HttpRequest const&)> Intercept;
  std::vector<std::function<void()>> LateAnswers;
  std::function<void(QString const& method)> OnCall;

  static QByteArray HttpAnswer(QByteArray const& status, QByteArray const& body = {}) {
    return "HTTP/1.1 " + status + "\r\nContent-Length: " + QByteArray::number(body.size()) + "\r\n\r\n" + body;
  }

 private:
  bool GoesOn() override {
    if (++Steps != DropAt) return true;
    DropConnections();
    return false;
  }

  void CheckAccess(Connection const& connection, QString const& rid) const override {
    if (connection.Client.isEmpty() || rid.section('.', 2, 2) != connection.Client)
      throw Refusal{"system.accessDenied"};
  }

  QJsonValue Resource(QString const& rid) const override {
    QStringList const parts = rid.section('?', 0, 0).split('.');
    Account const& account = parts.value(2) == North.Id ? North : South;
    if (parts.value(1) == "orgs") return QJsonObject{{"id", account.Id}, {"name", account.Organization}, {"key", "k"}};
    if (parts.size() == 3) {
      return QJsonObject{{"id", account.Id}, {"name", "Display unit 7"}, {"orgId", account.Id}, {"isAssigned", true}};
    }
    if (parts.size() == 4) {
      QUrlQuery const query(rid.section('?', 1));
      std::size_t const offset = query.queryItemValue("offset").toUInt(),
                        limit = query.queryItemValue("limit").toUInt();
      QJsonArray items;
      for (std::size_t i = offset; i < std::min(offset + limit, account.Files.size()); ++i) {
        items << QJsonObject{{"rid", parts.join('.') + '.' + account.Files[i].Id}};
      }
      return items;
    }
    auto const file = std::ranges::find(account.Files, parts.value(4), &File::Id);
    if (file == account.Files.end()) return QJsonValue::Undefined;
    QString const hash =
        file->Content ? QCryptographicHash::hash(*file->Content, QCryptographicHash::Md5).toBase64() : "";
    return QJsonObject{{"id", file->Id},
                       {"name", file->Name},
                       {"applicationType", file->Request["ApplicationType"].toString()},
                       {"clientId", account.Id},
                       {"size", file->Content.value_or("").size()},
                       {"contentHash", file->Hash.isEmpty() ? hash : file->Hash},
                       {"createDate", file->Request["CreateDate"].toString("2024-02-29T14:07:09.1234567Z")},
                       {"tags", QJsonObject{{"data", file->Request["Tags"].toObject()}}}};
  }

  QJsonValue Call(Connection& connection, QString const& method, QJsonObject const& parameters) override {
    if (OnCall) OnCall(method);
    if (method.startsWith("call.v1.credentials.")) return Pair(method.section('.', -1), parameters);
    if (method == "auth.token.jwt") {
      QString const prefix = QString("Bearer access-") + Secret, text = parameters["Authorization"].toString();
      if (!text.startsWith(prefix)) throw Refusal{"system.accessDenied"};
      return connection.Client = text.mid(prefix.size());
    }
    CheckAccess(connection, method.section('.', 1));
    std::vector<File>& files = (connection.Client == North.Id ? North : South).Files;
    auto const url = [this](QString const& id) { return StorageUrl + "/files/" + id + "?signature=" + Secret; };
    if (method.endsWith(".getFileDownloadUri")) return url(method.section('.', -2, -2));
    if (!method.endsWith(".files.new")) throw Refusal{"system.methodNotFound"};
    QString const name = parameters["Name"].toString();
    auto file = std::ranges::find(files, name, &File::Name);
    if (file == files.end()) file = files.insert(files.end(), {name, {}, parameters});
    return QJsonObject{{"isUploaded", file->Content.has_value()},
                       {"fileId", file->Id},
                       {"fileName", name},
                       {"uploadUrl", url(file->Id)},
                       {"uploadHeaders", QJsonObject{{"X-Blob-Type", "Block"}, {"X-File", file->Id}}},
                       {"uploadMethod", QJsonObject{{"method", "PUT"}}}};
  }

  QJsonValue Pair(QString const& method, QJsonObject const& parameters) {
    if (parameters["client_id"] != ClientId) throw Refusal{"system.invalidParams"};
    if (method == "code") {
      QString const device = NewId(), code = "WDJB-" + QString::number(4711 + m_Codes.size());
      m_Codes[device] = code;
      return QJsonObject{
          {"device_code", device}, {"user_code", code}, {"verification_uri", Address()}, {"expires_in", 300}};
    }
    auto const confirmed = m_Confirmed.extract(m_Codes.value(parameters["device_code"].toString()));
    if (!confirmed) throw Refusal{"cloud.error", QJsonObject{{"translationKey", "authorizationpending"}}};
    return QJsonObject{
        {"refresh_token", NewRefreshToken(*confirmed.mapped())}, {"token_type", "Refresh"}, {"tokenUrl", TokenUrl}};
  }

  void AcceptHttp() {
    QTcpSocket* const socket = m_Http.nextPendingConnection();
    QObject::connect(socket, &QTcpSocket::readyRead, socket, [this, socket, data = QByteArray()]() mutable {
      data += socket->readAll();
      qsizetype const end = data.indexOf("\r\n\r\n");
      if (end < 0) return;
      QString const length = QString(data.first(end)).toLower().section("content-length: ", 1).section('\r', 0, 0);
      if (data.size() - end - 4 < length.toLongLong()) return;
      HttpRequest const request = HttpRequests.emplace_back(HttpRequest{data.first(end + 2), data.sliced(end + 4)});
      data.clear();
      QByteArray const answer = Intercept ? Intercept(request) : QByteArray();
      if (answer == "hang") return;
      if (answer != "late") return Answer(*socket, request, answer);
      LateAnswers.emplace_back([this, socket = QPointer(socket), request] {
        if (socket) Answer(*socket, request, {});
      });
    });
  }

  void Answer(QTcpSocket& socket, HttpRequest const& request, QByteArray answer) {
    if (!GoesOn()) return socket.abort();
    if (answer.isEmpty()) answer = AnswerHttp(request);
    // No client could survive the loss of a rotated token, so that answer always gets through.
    if (!GoesOn() && !request.Head.startsWith("POST")) answer.truncate(answer.size() * 2 / 3);
    socket.write(answer);
    socket.disconnectFromHost();
    Publish();
  }

  QByteArray AnswerHttp(HttpRequest const& request) {
    if (request.Head.startsWith("POST /token ")) {
      QJsonObject const body = QJsonDocument::fromJson(request.Body).object();
      if (body["client_id"] != ClientId || body["grant_type"] != "refresh_token") return HttpAnswer("400 Bad Request");
      auto const used = m_RefreshTokens.extract(body["refresh_token"].toString());
      if (!used) return HttpAnswer("403 Forbidden", request.Body);
      return HttpAnswer("200 OK", QJsonDocument({{"access_token", QString("access-") + Secret + used.mapped()->Id},
                                                 {"token_type", "Bearer"},
                                                 {"refresh_token", NewRefreshToken(*used.mapped())}})
                                      .toJson());
    }
    for (Account* const account : {&North, &South}) {
      for (File& file : account->Files) {
        QByteArray const target = " /files/" + file.Id.toLatin1() + "?signature=" + Secret;
        if (request.Head.startsWith("GET" + target) && file.Content) return HttpAnswer("200 OK", *file.Content);
        if (!request.Head.startsWith("PUT" + target)) continue;
        if (!request.Head.contains("X-Blob-Type: Block\r\n", Qt::CaseInsensitive)) return HttpAnswer("403 Forbidden");
        file.Content = request.Body;
        ++file.Uploads;
        return HttpAnswer("201 Created");
      }
    }
    return HttpAnswer("404 Not Found", "no such file");
  }

  QHash<QString, QString> m_Codes;  // user codes by device code
  std::map<QString, Account*> m_Confirmed;
  std::map<QString, Account*> m_RefreshTokens;
  QTcpServer m_Http;
};

}  // namespace Kavrel::Orvo
