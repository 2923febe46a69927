#pragma once

#include <QThread>
#include <atomic>

#include "platform/LinuxHost.h"

namespace Kavrel::Orvo {

namespace BlueZ {
class Client;
}

// The Linux host with its Bluetooth. A thread of its own talks to the system's Bluetooth service over D-Bus; no call
// waits for that service. Without a bus, the service or an adapter, Bluetooth is off. Qt Bluetooth isn't used: it
// reported 2 of 20 advertisements, and waited 50 s for a service that hung.
class LinuxRadioHost : public LinuxHost {
 public:
  // An empty address means the system bus.
  explicit LinuxRadioHost(FrameLoop& loop, QString const& busAddress = {});
  ~LinuxRadioHost() override;

  void KavrelStartBluetooth() override;
  void StartScanning() override;
  void StopScanning() override;
  bool ConnectPeripheral(QString const& address) override;
  void CancelConnectPeripheral(QString const& address) override { DisconnectPeripheral(address); }
  void DisconnectPeripheral(QString const& address) override;
  void WritePeripheralData(QString const& address, QByteArray const& data) override;
  void ReadCharacteristicValue(QString const& address, QString const& uuid) override;
  void WriteCharacteristicValue(QString const& address, QString const& uuid, QByteArray const& data) override;

  bool IsBluetoothEnabled() const override { return m_IsPowered; }
  bool EnableBluetooth() override;
  std::unique_ptr<HostSocket> CreateRfcommSocket(QString const& address, int channel) override;
  bool SetPairingConfirmation(QString const& address, bool isConfirmed) override;
  void SetBroadcastReceiver(std::function<void(BluetoothBroadcast const&)> receiver) override;

 private:
  // Runs the action on the Bluetooth thread, after those posted before.
  void Post(std::function<void()> action);
  void Broadcast(BluetoothBroadcast const& broadcast);

  std::atomic<bool> m_IsPowered = false;
  std::mutex m_ReceiverMutex;
  std::function<void(BluetoothBroadcast const&)> m_Receiver;
  QThread m_Thread;
  QObject m_OnThread;
  std::unique_ptr<BlueZ::Client> m_Client;  // used on the thread only
};

}  // namespace Kavrel::Orvo
