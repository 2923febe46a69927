#include "platform/KeepScreenOn.h"

#include <QCoreApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusServiceWatcher>

namespace Kavrel::Orvo {

void KeepScreenOn(QObject& owner, QString const& busAddress) {
  // The request ends with the connection that made it.
  static QString const name = "KeepScreenOn", service = "org.freedesktop.ScreenSaver";
  QDBusConnection const bus = busAddress.isEmpty() ? QDBusConnection::connectToBus(QDBusConnection::SessionBus, name)
                                                   : QDBusConnection::connectToBus(busAddress, name);
  QObject::connect(&owner, &QObject::destroyed, [] { QDBusConnection::disconnectFromBus(name); });
  if (!bus.isConnected()) return;

  auto const inhibit = [bus] {
    auto request = QDBusMessage::createMethodCall(service, "/org/freedesktop/ScreenSaver", service, "Inhibit");
    request.setAutoStartService(false);
    bus.send(request << QCoreApplication::applicationName() << "Measuring");
  };
  auto* const watcher = new QDBusServiceWatcher(service, bus, QDBusServiceWatcher::WatchForRegistration, &owner);
  QObject::connect(watcher, &QDBusServiceWatcher::serviceRegistered, watcher, inhibit);
  inhibit();
}

}  // namespace Kavrel::Orvo
