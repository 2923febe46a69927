#include "devices/bluez/Client.h"

#include <QDBusArgument>
#include <QDBusConnectionInterface>
#include <QDBusReply>
#include <QTimer>
#include <QUuid>

#include "foundation/Log.h"

namespace Kavrel::Orvo::BlueZ {
namespace {

constexpr std::chrono::seconds SearchRetryTime(5), BusRetryTime(2);
constexpr int MillisecondsToFlush = 200;

// A connection of our own: closing it ends our scan and our registrations.
QDBusConnection OpenConnection(QString const& address) {
  QString const name = QUuid::createUuid().toString();
  return address.isEmpty() ? QDBusConnection::connectToBus(QDBusConnection::SystemBus, name)
                           : QDBusConnection::connectToBus(address, name);
}

}  // namespace

Client::Client(QString const& busAddress, Reports reports) : m_BusAddress(busAddress), m_Reports(std::move(reports)) {
  m_Watcher.addWatchedService(Service);
  connect(&m_Watcher, &QDBusServiceWatcher::serviceOwnerChanged, this,
          [this](QString const&, QString const&, QString const& owner) { OnOwnerChanged(owner); });
  auto* const check = new QTimer(this);
  check->callOnTimeout([this] {
    ExplainSilence();
    if (!m_Bus.Connection.isConnected()) OpenBus();
  });
  check->start(BusRetryTime);
  OpenBus();
}

// Also called when the bus was lost: everything that was reached over it is gone.
void Client::OpenBus() {
  OnOwnerChanged({});
  QDBusConnection::disconnectFromBus(m_Bus.Connection.name());
  m_Bus.Connection = OpenConnection(m_BusAddress);
  QDBusConnection& connection = m_Bus.Connection;
  if (!connection.isConnected()) return;
  m_Watcher.setConnection(connection);
  connection.connect(Service, {}, PropertiesInterface, "PropertiesChanged", this,
                     SLOT(OnPropertiesChanged(QDBusMessage)));
  connection.connect(Service, {}, ObjectManagerInterface, "InterfacesAdded", this,
                     SLOT(OnInterfacesAdded(QDBusMessage)));
  connection.connect(Service, {}, ObjectManagerInterface, "InterfacesRemoved", this,
                     SLOT(OnInterfacesRemoved(QDBusMessage)));
  OnOwnerChanged(connection.interface()->serviceOwner(Service).value());
}

Client::~Client() {
  OnOwnerChanged({});
  // The bus answers this after it has received the requests to disconnect. This does not wait for the Bluetooth
  // service.
  m_Bus.Connection.call(QDBusMessage::createMethodCall("org.freedesktop.DBus", "/", "org.freedesktop.DBus", "GetId"),
                        QDBus::Block, MillisecondsToFlush);
  QDBusConnection::disconnectFromBus(m_Bus.Connection.name());
}

void Client::OnOwnerChanged(QString const& owner) {
  if (std::exchange(m_Owner, owner) == owner) return;
  m_Profile.reset();
  m_Agent.reset();
  FindAdapter();
}

// Logs once why no device can be found.
void Client::ExplainSilence() {
  QString obstacle;
  if (!m_Bus.Connection.isConnected()) {
    obstacle = "the system's message bus (D-Bus) cannot be reached: " + m_Bus.Connection.lastError().message();
  } else if (m_Owner.isEmpty()) {
    obstacle = "the Bluetooth service (bluetoothd) is not running";
  } else if (!m_SearchError.isEmpty()) {
    obstacle = "the Bluetooth service does not let itself be used: " + m_SearchError;
  } else if (!m_Adapter) {
    obstacle = "there is no Bluetooth adapter";
  } else if (!m_Adapter->IsPowered()) {
    obstacle = "Bluetooth is switched off or blocked";
  }
  if (std::exchange(m_Obstacle, obstacle) == obstacle) return;
  if (obstacle.isEmpty()) return Log::Info(MODULE, u"Bluetooth is on");
  Log::Warn(MODULE, u"No unit can be found: {0}", obstacle);
}

void Client::FindAdapter() {
  m_Adapter.reset();
  m_Search = std::make_unique<QObject>();
  if (m_Owner.isEmpty()) return;
  m_Bus.Call("/", ObjectManagerInterface, "GetManagedObjects", {}, m_Search.get(),
             std::bind_front(&Client::OnObjects, this));
}

void Client::OnObjects(QDBusMessage const& reply) {
  m_SearchError = IsError(reply) ? ErrorText(reply) : QString();
  if (IsError(reply)) {
    return QTimer::singleShot(SearchRetryTime, this, [this] {
      if (!m_Adapter) FindAdapter();
    });
  }
  // The first adapter that is on, or else the first one.
  auto const objects = qdbus_cast<Objects>(reply.arguments().value(0));
  QString path;
  for (auto const& [object, interfaces] : objects.asKeyValueRange()) {
    if (!interfaces.contains(AdapterInterface)) continue;
    bool const isPowered = interfaces[AdapterInterface]["Powered"].toBool();
    if (isPowered || path.isEmpty()) path = object.path();
    if (isPowered) break;
  }
  if (path.isEmpty()) return;
  Log::Info(MODULE, u"Using the adapter {0}", path);
  m_Adapter = std::make_unique<Adapter>(m_Bus, m_Reports, path, objects);
  m_Adapter->SetIsScanWanted(m_IsScanWanted);
  if (m_IsPowerWanted) PowerOn();
}

void Client::OnPropertiesChanged(QDBusMessage const& signal) {
  if (!m_Adapter || signal.signature() != "sa{sv}as") return;
  QVariantList const arguments = signal.arguments();
  m_Adapter->OnProperties(signal.path(), arguments[0].toString(), qdbus_cast<QVariantMap>(arguments[1]));
}

void Client::OnInterfacesAdded(QDBusMessage const& signal) {
  if (signal.signature() != "oa{sa{sv}}") return;
  QString const path = signal.arguments()[0].value<QDBusObjectPath>().path();
  auto const interfaces = qdbus_cast<Interfaces>(signal.arguments()[1]);
  if (interfaces.contains(AdapterInterface) && !(m_Adapter && m_Adapter->IsPowered())) return FindAdapter();
  if (!m_Adapter) return;
  for (auto const& [interface, properties] : interfaces.asKeyValueRange())
    m_Adapter->OnProperties(path, interface, properties);
}

void Client::OnInterfacesRemoved(QDBusMessage const& signal) {
  if (!m_Adapter || signal.signature() != "oas") return;
  QString const path = signal.arguments()[0].value<QDBusObjectPath>().path();
  QStringList const interfaces = signal.arguments()[1].toStringList();
  if (path == m_Adapter->Path && interfaces.contains(AdapterInterface)) return FindAdapter();
  for (QString const& interface : interfaces) m_Adapter->OnRemoved(path, interface);
}

void Client::PowerOn() {
  m_IsPowerWanted = !m_Adapter;
  if (m_Adapter && !m_Adapter->IsPowered()) m_Adapter->PowerOn();
}

void Client::SetIsScanWanted(bool isWanted) {
  m_IsScanWanted = isWanted;
  if (m_Adapter) m_Adapter->SetIsScanWanted(isWanted);
}

void Client::Connect(QString const& address) {
  if (!m_Adapter) return m_Reports.Enqueue("OnPeripheralConnectFail:" + address + "no adapter");
  m_Adapter->Connect(address);
}

void Client::Disconnect(QString const& address) {
  if (m_Adapter) m_Adapter->Disconnect(address);
}

void Client::ConnectSerial(QString const& address, std::shared_ptr<RfcommSocket::Request> request) {
  if (!m_Adapter || !m_Adapter->IsPowered()) return;
  if (!m_Profile) {
    m_Profile.emplace(m_Bus, m_Owner);
    m_Agent.emplace(m_Bus, m_Reports, m_Owner);
  }
  m_Profile->Connect(m_Adapter->DevicePath(address), std::move(request));
}

void Client::AnswerPairing(QString const& address, bool isConfirmed) {
  if (m_Agent) m_Agent->Answer(address, isConfirmed);
}

}  // namespace Kavrel::Orvo::BlueZ
