#include "app/host/SystemProxies.h"

#include <QUrl>

namespace Kavrel::Orvo {

SystemProxies::SystemProxies(System system) : m_System(std::move(system)) { Ask("example.com", 443); }

// Qt calls this on one thread at a time.
QList<QNetworkProxy> SystemProxies::queryProxy(QNetworkProxyQuery const& query) {
  if (query.peerHostName().isEmpty()) return {QNetworkProxy::NoProxy};
  if (HasAnswer()) {
    Ask(query.peerHostName(), query.peerPort());
    HasAnswer();
  }
  return m_Latest;
}

// Asks as for a web page: for other connections, the system does not name the proxy of https addresses.
void SystemProxies::Ask(QString const& host, int port) {
  QUrl url("https:///");
  url.setHost(host);
  if (port != 443) url.setPort(port);
  m_Answer = std::async(std::launch::async, m_System, QNetworkProxyQuery(url));
  m_Patience = std::chrono::milliseconds(300);
}

bool SystemProxies::HasAnswer() {
  if (m_Answer.wait_for(std::exchange(m_Patience, {})) != std::future_status::ready) return false;
  m_Latest = m_Answer.get();
  return true;
}

}  // namespace Kavrel::Orvo
