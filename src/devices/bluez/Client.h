#pragma once

#include <QDBusServiceWatcher>

#include "devices/bluez/Adapter.h"
#include "devices/bluez/SerialProfile.h"

namespace Kavrel::Orvo::BlueZ {

// Follows the Bluetooth service and its message bus through their restarts, and holds the adapter in use while there is
// one.
class Client : public QObject {
  Q_OBJECT

 public:
  // An empty address means the system bus.
  Client(QString const& busAddress, Reports reports);
  ~Client() override;

  // Switches the adapter on, now or when the first one appears.
  void PowerOn();
  void SetIsScanWanted(bool isWanted);
  void Connect(QString const& address);
  void Disconnect(QString const& address);
  GattConnection* Connection(QString const& address) { return m_Adapter ? m_Adapter->Connection(address) : nullptr; }
  void ConnectSerial(QString const& address, std::shared_ptr<RfcommSocket::Request> request);
  void AnswerPairing(QString const& address, bool isConfirmed);

 private slots:
  void OnPropertiesChanged(QDBusMessage const& signal);
  void OnInterfacesAdded(QDBusMessage const& signal);
  void OnInterfacesRemoved(QDBusMessage const& signal);

 private:
  void OpenBus();
  void OnOwnerChanged(QString const& owner);
  void FindAdapter();
  void OnObjects(QDBusMessage const& reply);
  void ExplainSilence();

  QString const m_BusAddress;
  Bus m_Bus{QDBusConnection(QString())};
  Reports const m_Reports;
  QDBusServiceWatcher m_Watcher;
  QString m_Owner;  // the service's unique name on the bus; empty while it does not run
  bool m_IsPowerWanted = false, m_IsScanWanted = false;
  std::unique_ptr<QObject> m_Search;  // the context of the latest search for an adapter
  QString m_SearchError;
  QString m_Obstacle;  // as last logged
  std::unique_ptr<Adapter> m_Adapter;
  // Registered at the first classic connection.
  std::optional<SerialProfile> m_Profile;
  std::optional<PairingAgent> m_Agent;
};

}  // namespace Kavrel::Orvo::BlueZ
