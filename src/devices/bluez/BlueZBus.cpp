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

}  // namespace Kavrel::Orvo::BlueZ
