#include "devices/bluez/SerialProfile.h"

#include "foundation/Log.h"

namespace Kavrel::Orvo::BlueZ {
namespace {

QString const ProfilePath = "/com/kavrel/orvo/serial", AgentPath = "/com/kavrel/orvo/agent";
QString const Rejected = "org.bluez.Error.Rejected";
constexpr int PasskeyConfirmation = 2;

}  // namespace

SerialProfile::SerialProfile(Bus const& bus, QString owner) : m_Bus(bus), m_Owner(std::move(owner)) {
  m_Bus.Connection.registerObject(ProfilePath, this, QDBusConnection::ExportAllSlots);
  QVariantMap const options{{"Role", "client"}, {"AutoConnect", false}, {"RequireAuthentication", false}};
  m_Bus.Call("/org/bluez", "org.bluez.ProfileManager1", "RegisterProfile",
             {QDBusObjectPath(ProfilePath), SerialPortUuid, options}, this, [](QDBusMessage const& reply) {
               if (IsError(reply)) Log::Warn(MODULE, u"Serial ports cannot be used: {0}", ErrorText(reply));
             });
}

SerialProfile::~SerialProfile() { m_Bus.Connection.unregisterObject(ProfilePath); }

// The service finds the channel itself, and replies after NewConnection. When it cannot reach the device, it connects
// it over LE, unasked, and may report success; a device that stays connected does not advertise.
void SerialProfile::Connect(QString const& devicePath, std::shared_ptr<RfcommSocket::Request> request) {
  std::weak_ptr const latest = m_Requests[devicePath] = std::move(request);
  m_Bus.Call(devicePath, DeviceInterface, "ConnectProfile", {SerialPortUuid}, this,
             [=, this](QDBusMessage const& reply) {
               if (IsError(reply)) {
                 Log::Debug(MODULE, u"No serial connection to {0}: {1}", devicePath, ErrorText(reply));
               }
               auto const attempt = m_Requests.find(devicePath);
               // This attempt has got its socket, or a newer one runs.
               if (attempt == m_Requests.end() || attempt->second != latest.lock()) return;
               if (IsPairingRefused(reply)) attempt->second->RefusePairing();
               m_Bus.Call(devicePath, DeviceInterface, "Disconnect");
               m_Requests.erase(attempt);
             });
}

void SerialProfile::NewConnection(QDBusObjectPath const& device, QDBusUnixFileDescriptor const& socket,
                                  QVariantMap const&) {
  auto const request = m_Requests.find(device.path());
  if (message().service() != m_Owner || request == m_Requests.end()) return sendErrorReply(Rejected);
  request->second->Accept(socket.fileDescriptor());
  m_Requests.erase(request);
}

PairingAgent::PairingAgent(Bus const& bus, Reports const& reports, QString owner)
    : m_Bus(bus), m_Reports(reports), m_Owner(std::move(owner)) {
  m_Bus.Connection.registerObject(AgentPath, this, QDBusConnection::ExportAllSlots);
  m_Bus.Call("/org/bluez", "org.bluez.AgentManager1", "RegisterAgent", {QDBusObjectPath(AgentPath), "DisplayYesNo"});
}

PairingAgent::~PairingAgent() { m_Bus.Connection.unregisterObject(AgentPath); }

void PairingAgent::RequestAuthorization(QDBusObjectPath const& device) {
  if (message().service() != m_Owner) return sendErrorReply(Rejected);
  QString const address = device.path().section("/dev_", -1).replace('_', ':');
  setDelayedReply(true);
  m_Requests[address] = message();
  m_Reports.Broadcast(BluetoothPairingRequest{address, PasskeyConfirmation});
}

void PairingAgent::Answer(QString const& address, bool isConfirmed) {
  if (auto const request = m_Requests.extract(address)) {
    m_Bus.Connection.send(isConfirmed ? request.mapped().createReply()
                                      : request.mapped().createErrorReply(Rejected, {}));
  }
}

}  // namespace Kavrel::Orvo::BlueZ
