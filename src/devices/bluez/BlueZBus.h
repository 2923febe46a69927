#pragma once

#include <QDBusConnection>
#include <QDBusError>
#include <QDBusMessage>
#include <QDBusObjectPath>
#include <functional>

#include "platform/Host.h"

// Access to the Bluetooth service of Linux. Everything in this namespace runs on the thread of LinuxRadioHost.
namespace Kavrel::Orvo::BlueZ {

inline constexpr char const* MODULE = "BlueZ";

inline QString const Service = "org.bluez";
inline QString const AdapterInterface = "org.bluez.Adapter1";
inline QString const DeviceInterface = "org.bluez.Device1";
inline QString const CharacteristicInterface = "org.bluez.GattCharacteristic1";
inline QString const BatteryInterface = "org.bluez.Battery1";
inline QString const PropertiesInterface = "org.freedesktop.DBus.Properties";
inline QString const ObjectManagerInterface = "org.freedesktop.DBus.ObjectManager";
inline QString const SerialPortUuid = "00001101-0000-1000-8000-00805f9b34fb";  // of classic Bluetooth

using Interfaces = QMap<QString, QVariantMap>;  // the properties of each interface of an object
using Objects = QMap<QDBusObjectPath, Interfaces>;

// Callbacks to the host.
struct Reports {
  std::function<void(QString const& callback)> Enqueue;
  std::function<void(BluetoothBroadcast const&)> Broadcast;
};

// Calls the service and never waits for it.
struct Bus {
  using Reply = std::function<void(QDBusMessage const&)>;

  // `reply` gets the answer or an error, unless `context` is destroyed first.
  void Call(QString const& path, QString const& interface, QString const& method, QVariantList const& arguments = {},
            QObject* context = nullptr, Reply reply = {}) const;

  QDBusConnection Connection;
};

inline bool IsError(QDBusMessage const& reply) { return reply.type() != QDBusMessage::ReplyMessage; }
// A device asks for pairing when it is connected, or when notifications are switched on, and it was refused.
bool IsPairingRefused(QDBusMessage const& error);
QString ErrorText(QDBusMessage const& error);

}  // namespace Kavrel::Orvo::BlueZ
