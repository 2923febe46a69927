#include "devices/bluez/LinuxRadioHost.h"

#include "devices/bluez/Client.h"

namespace Kavrel::Orvo {

LinuxRadioHost::LinuxRadioHost(FrameLoop& loop, QString const& busAddress) : LinuxHost(loop) {
  m_Thread.setObjectName("Bluetooth");
  m_OnThread.moveToThread(&m_Thread);
  m_Thread.start();
  Post([this, busAddress] {
    m_Client = std::make_unique<BlueZ::Client>(busAddress,
                                               BlueZ::Reports{[this](QString const& callback) { Enqueue(callback); },
                                                              std::bind_front(&LinuxRadioHost::Broadcast, this)});
  });
}

LinuxRadioHost::~LinuxRadioHost() {
  Post([this] {
    m_Client.reset();
    m_Thread.quit();
  });
  m_Thread.wait();
}

void LinuxRadioHost::Post(std::function<void()> action) {
  QMetaObject::invokeMethod(&m_OnThread, std::move(action), Qt::QueuedConnection);
}

void LinuxRadioHost::KavrelStartBluetooth() {
  Post([this] { Enqueue(m_IsPowered ? "OnBluetoothPoweredOn:" : "OnBluetoothPoweredOff:"); });
}

void LinuxRadioHost::StartScanning() {
  Post([this] { m_Client->SetIsScanWanted(true); });
}

void LinuxRadioHost::StopScanning() {
  Post([this] { m_Client->SetIsScanWanted(false); });
}

bool LinuxRadioHost::ConnectPeripheral(QString const& address) {
  Post([=, this] { m_Client->Connect(address); });
  return true;
}

void LinuxRadioHost::DisconnectPeripheral(QString const& address) {
  Post([=, this] { m_Client->Disconnect(address); });
}

void LinuxRadioHost::WritePeripheralData(QString const& address, QByteArray const& data) {
  Post([=, this] {
    if (auto* const connection = m_Client->Connection(address)) connection->WriteSerial(data);
  });
}

void LinuxRadioHost::ReadCharacteristicValue(QString const& address, QString const& uuid) {
  Post([=, this] {
    if (auto* const connection = m_Client->Connection(address)) connection->Read(uuid);
  });
}

void LinuxRadioHost::WriteCharacteristicValue(QString const& address, QString const& uuid, QByteArray const& data) {
  Post([=, this] {
    if (auto* const connection = m_Client->Connection(address)) connection->Write(uuid, data);
  });
}

bool LinuxRadioHost::EnableBluetooth() {
  Post([this] { m_Client->PowerOn(); });
  return true;
}

std::unique_ptr<HostSocket> LinuxRadioHost::CreateRfcommSocket(QString const& address, int) {
  return std::make_unique<RfcommSocket>([=, this](std::shared_ptr<RfcommSocket::Request> request) {
    Post([this, address, request = std::move(request)] { m_Client->ConnectSerial(address, request); });
  });
}

bool LinuxRadioHost::SetPairingConfirmation(QString const& address, bool isConfirmed) {
  Post([=, this] { m_Client->AnswerPairing(address, isConfirmed); });
  return true;
}

void LinuxRadioHost::SetBroadcastReceiver(std::function<void(BluetoothBroadcast const&)> receiver) {
  std::lock_guard const lock(m_ReceiverMutex);
  m_Receiver = std::move(receiver);
}

void LinuxRadioHost::Broadcast(BluetoothBroadcast const& broadcast) {
  if (auto const* const adapter = std::get_if<BluetoothAdapterState>(&broadcast)) {
    m_IsPowered = adapter->State == BluetoothAdapterState::On;
  }
  std::lock_guard const lock(m_ReceiverMutex);
  if (m_Receiver) m_Receiver(broadcast);
}

}  // namespace Kavrel::Orvo
