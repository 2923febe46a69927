#include "devices/bluez/BlueZBus.h"

#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>

namespace Kavrel::Orvo::BlueZ {

void Bus::Call(QString const& path, QString const& interface, QString const& method, QVariantList const& arguments,
               QObject* context, Reply reply) const {
  auto message = QDBusMessage::createMethodCall(Service, path, interface, method);
  message.setArguments(arguments);
  message.setAutoStartService(false);
  auto const call = Connection.asyncCall(message);
  if (!context) return;
  // The watcher is no child of the context, because a reply may destroy that.
  auto* const watcher = new QDBusPendingCallWatcher(call);
  QObject::connect(context, &QObject::destroyed, watcher, &QObject::deleteLater);
  QObject::connect(watcher, &QDBusPendingCallWatcher::finished, context, [watcher, reply = std::move(reply)] {
    watcher->deleteLater();
    reply(watcher->reply());
  });
}

// D-Bus explains a missing answer with a list of guesses, which would lead astray.
QString ErrorText(QDBusMessage const& error) {
  if (error.errorName() == "org.freedesktop.DBus.Error.NoReply") return "no answer from the Bluetooth service";
  return error.errorName() + ": " + error.errorMessage();
}

// The service has no error of its own for a classic device that fails to authenticate: it is "unknown".
bool IsPairingRefused(QDBusMessage const& error) {
  static QStringList const texts{"br-connection-refused", "br-connection-key-missing", "br-connection-unknown"};
  static QStringList const names{"org.bluez.Error.NotPermitted", "org.bluez.Error.NotAuthorized"};
  return names.contains(error.errorName()) || error.errorName().startsWith("org.bluez.Error.Authentication") ||
         texts.contains(error.errorMessage());
}

}  // namespace Kavrel::Orvo::BlueZ
