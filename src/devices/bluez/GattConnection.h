#pragma once

#include <QObject>
#include <deque>

#include "devices/bluez/BlueZBus.h"

namespace Kavrel::Orvo::BlueZ {

struct Characteristic {
  QString Uuid;  // lower case
  QStringList Flags;
};

// What the service has reported about a device.
struct Device {
  QString Address;
  QString Name;
  QStringList Uuids;
  QMap<quint16, QVariant> ManufacturerData;  // bytes by company id
  bool IsConnected = false;
  bool AreServicesResolved = false;
  int LostSubscriptions = 0;                          // in a row: the connection ended before all notifications were on
  std::optional<quint8> BatteryLevel;                 // percent
  std::map<QString, Characteristic> Characteristics;  // by path
};

// The LE connection to one device. It reports "connected" once notifications are on, and runs reads and writes one
// after the other, because the service refuses overlapping ones. Destroying it disconnects and reports nothing.
class GattConnection : public QObject {
 public:
  // `ended` is called once the end has been reported; it destroys this object.
  GattConnection(Bus const& bus, Reports const& reports, QString path, Device& device, std::function<void()> ended);
  ~GattConnection() override;

  void Read(QString const& uuid);
  void Write(QString const& uuid, QByteArray const& data);
  void WriteSerial(QByteArray const& data);

  void OnDeviceChanged();
  // The service may keep the device's battery level to itself, and then neither notifies it nor lets it be read.
  void ReportBatteryLevel() const;
  void OnCharacteristicAdded(QString const& path);
  void OnValue(QString const& characteristicPath, QByteArray const& value);
  // Reports a failed or lost connection. The reason is for the log, except for Host::PairingRefused.
  void End(QString const& reason);

 private:
  enum class State { Connecting, Resolving, Subscribing, Connected };
  struct Operation {
    QString Path;
    QString Method;
    QVariantList Arguments;
  };

  void GiveUpWithoutLink();
  void Subscribe();
  // Logs what the device needs and doesn't have.
  void LogMissing() const;
  QString PathOf(QString const& uuid) const;  // empty if the device has no such characteristic
  bool HasFlag(QString const& path, char const* flag) const;
  bool Notifies(QString const& path) const { return HasFlag(path, "notify") || HasFlag(path, "indicate"); }
  void Queue(Operation operation);
  void RunNext();
  void OnReply(QDBusMessage const& reply);
  void ReportValue(QString const& characteristicPath, QByteArray const& value) const;

  Bus const& m_Bus;
  Reports const& m_Reports;
  QString const m_Path;
  Device& m_Device;
  std::function<void()> const m_Ended;
  State m_State = State::Connecting;
  std::deque<Operation> m_Operations;          // the first one is running
  std::optional<QByteArray> m_SignalledValue;  // of the running operation's characteristic
};

}  // namespace Kavrel::Orvo::BlueZ
