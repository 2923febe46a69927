#pragma once

#include <QDBusContext>
#include <QDBusUnixFileDescriptor>

#include "devices/bluez/BlueZBus.h"
#include "devices/bluez/RfcommSocket.h"

namespace Kavrel::Orvo::BlueZ {

// Classic connections: the service connects to a device's serial port and calls this object with the socket. The slots
// are those of org.bluez.Profile1; they obey only `owner`, the service's name on the bus.
class SerialProfile : public QObject, protected QDBusContext {
  Q_OBJECT
  Q_CLASSINFO("D-Bus Interface", "org.bluez.Profile1")

 public:
  SerialProfile(Bus const& bus, QString owner);
  ~SerialProfile() override;

  void Connect(QString const& devicePath, std::shared_ptr<RfcommSocket::Request> request);

 public slots:
  void NewConnection(QDBusObjectPath const& device, QDBusUnixFileDescriptor const& socket, QVariantMap const&);
  // The link notices the end on its socket.
  void RequestDisconnection(QDBusObjectPath const&) {}
  void Release() {}

 private:
  Bus m_Bus;
  QString const m_Owner;
  std::map<QString, std::shared_ptr<RfcommSocket::Request>> m_Requests;  // by the device's path
};

// Passes pairing requests to the host. It does not ask to be the system's agent, so a desktop's own one comes first.
// The slots are those of org.bluez.Agent1; requests for a code have no slot, so they are refused.
class PairingAgent : public QObject, protected QDBusContext {
  Q_OBJECT
  Q_CLASSINFO("D-Bus Interface", "org.bluez.Agent1")

 public:
  PairingAgent(Bus const& bus, Reports const& reports, QString owner);
  ~PairingAgent() override;

  void Answer(QString const& address, bool isConfirmed);

 public slots:
  void RequestConfirmation(QDBusObjectPath const& device, uint) { RequestAuthorization(device); }
  void RequestAuthorization(QDBusObjectPath const& device);
  void Cancel() {}
  void Release() {}

 private:
  Bus m_Bus;
  Reports const& m_Reports;
  QString const m_Owner;
  std::map<QString, QDBusMessage> m_Requests;  // by address; the service gives up on those that get no answer
};

}  // namespace Kavrel::Orvo::BlueZ
