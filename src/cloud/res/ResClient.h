#pragma once

#include <QSet>
#include <QUrl>
#include <map>
#include <stdexcept>

#include "cloud/Backoff.h"
#include "cloud/WithoutTokens.h"
#include "cloud/res/ResCache.h"
#include "platform/Routine.h"

class QWebSocket;

namespace Kavrel::Orvo::Cirrane {

// A failed request. Its text has code and message, but no token and never the data.
struct ResError : std::runtime_error {
  static constexpr char const* ConnectionError = "system.connectionError";
  static constexpr char const* AccessDenied = "system.accessDenied";
  static constexpr char const* Timeout = "system.timeout";

  ResError(QString const& code, QString const& message, QJsonValue const& data = {})
      : std::runtime_error((code + ": " + WithoutTokens(message)).left(300).toStdString()), Code(code), Data(data) {}

  QString Code;
  QJsonValue Data;
};

// A client of the RES protocol over a WebSocket. Between Connect and Disconnect it reconnects by itself. Subscriptions
// end with their connection, since each new one must be authorised first. Frames hold tokens and are never logged.
class ResClient {
 public:
  static constexpr char const* MODULE = "ResClient";
  // How long a request may take, and how long a connection may be silent before it is pinged and then given up.
  static constexpr std::chrono::seconds Timeout{30};

  ResClient(FrameLoop& frames, QUrl endpoint);
  ~ResClient() { Close(); }

  // Does nothing while connected or connecting.
  void Connect();
  void Disconnect();
  bool IsConnected() const { return m_IsConnected; }
  bool IsConnecting() const { return m_IsFirstAttempt; }

  // Requests throw ResError. `method` is "call.<rid>.<name>" or "auth.<rid>.<name>"; empty parameters are left out.
  Routine Call(QString method, QJsonObject parameters, QJsonValue& payload);
  // The resource is in Resources afterwards. The gateway limits how often it can be subscribed, so a subscription that
  // is held is given back first.
  Routine Subscribe(QString rid);
  // Ends the subscription, if it is held.
  void Unsubscribe(QString const& rid);

  ResCache Resources;
  // The connection was made or lost, or the first attempt has failed.
  Event<> StatusChanged;

 private:
  Routine Request(QString method, QJsonObject parameters, QJsonObject& result);
  int Send(QString const& method, QJsonObject const& parameters);
  void Open();
  void Receive(QString const& frame);
  void Close();
  void Lose(QString const& reason);
  void CheckSilence();

  FrameLoop& m_Frames;
  QUrl const m_Endpoint;
  bool m_IsWanted = false;
  bool m_IsFirstAttempt = false;
  bool m_IsConnected = false;
  bool m_IsSilent = false;
  int m_LastId = 0;
  int m_VersionId = 0;
  std::map<int, std::optional<QJsonObject>> m_Answers;  // of the waiting requests
  QSet<QString> m_Subscribed;
  Backoff m_Retry{1, 30};
  QWebSocket* m_Socket = nullptr;  // a child of m_Watchdog
  QTimer m_Watchdog;
  Subscription m_OnFrame;
};

}  // namespace Kavrel::Orvo::Cirrane
