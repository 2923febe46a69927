#include "app/host/SystemProxies.h"

#include <gtest/gtest.h>

#include <QThread>
#include <QUrl>
#include <atomic>

namespace Kavrel::Orvo {
namespace {

TEST(SystemProxiesTest, ASilentSystemHoldsNothingUp) {
  std::atomic<bool> isSilent = true;
  auto const setSilent = [&](bool silent) {
    isSilent = silent;
    isSilent.notify_all();
  };
  SystemProxies proxies([&](QNetworkProxyQuery const& query) {
    isSilent.wait(true);
    return QList{QNetworkProxy(QNetworkProxy::HttpProxy, "proxy for " + query.url().toString())};
  });
  auto const proxyFor = [&](QNetworkProxyQuery const& query) {
    return proxies.queryProxy(query).constFirst().hostName();
  };
  auto const becomes = [&](QNetworkProxyQuery const& query, QString const& proxy) {
    for (int i = 0; i < 60'000; ++i) {
      if (proxyFor(query) == proxy) return true;
      QThread::msleep(1);
    }
    return false;
  };
  QNetworkProxyQuery const page(QUrl("https://mail.example/v3?key=7")), socket("cloud.example", 443);

  EXPECT_EQ(proxyFor(page), "");
  setSilent(false);
  EXPECT_TRUE(becomes(page, "proxy for https://mail.example/"));
  setSilent(true);
  EXPECT_EQ(proxyFor(socket), "proxy for https://mail.example/");
  setSilent(false);
  EXPECT_TRUE(becomes(socket, "proxy for https://cloud.example/"));
  EXPECT_EQ(proxyFor(QNetworkProxyQuery(7)), "");
}

}  // namespace
}  // namespace Kavrel::Orvo
