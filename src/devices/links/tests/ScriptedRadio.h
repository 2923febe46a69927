#pragma once

#include <QUuid>
#include <atomic>

#include "ScriptedSerialPort.h"
#include "devices/bus/ble/LEGuids.h"
#include "testing/ScriptedHost.h"

namespace Kavrel::Orvo {

// A host whose radio reaches one Bluetooth LE device. The test sends the device's data; only a device with a classic
// Bluetooth module answers automatically.
class ScriptedRadio : public ScriptedHost {
 public:
  static constexpr char const* Address = "00:11:22:33:44:55";

  explicit ScriptedRadio(QByteArray advertising) : m_Advertising(std::move(advertising)) {}

  // One of our devices with the serial number 1234.
  static QByteArray Advertising(int type, QString const& service = LEGuids::KavrelSerialPortService) {
    auto uuid = QUuid(service).toRfc4122();
    std::ranges::reverse(uuid);
    return QByteArray::fromHex("020106 03030f18 1107") + uuid + QByteArray::fromHex("08ff514bd2040000") +
           static_cast<char>(type) + QByteArray(5, '\0');
  }

  // As a device does all the time while it is not connected.
  void Advertise() {
    if (m_IsScanning && !m_IsConnected)
      Enqueue(QString("OnPeripheralDiscovered:") + Address + m_Advertising.toBase64());
  }
  void Notify(QString const& uuid, QByteArray const& data) {
    if (m_IsConnected) Enqueue(QString("OnPeripheralData:") + Address + uuid + data.toHex());
  }
  // The device is out of reach for a moment.
  void Lose() {
    if (m_IsConnected.exchange(false)) Enqueue(QString("OnPeripheralDisconnected:") + Address + "lost");
  }
  bool IsConnected() const { return m_IsConnected; }

  // The application writes to the device, or asks for a characteristic, on a thread of its own. Serial data come as the
  // characteristic that carries them.
  std::function<void(QString const& uuid, QByteArray const& data)> Written = [](auto&, auto&) {};
  std::function<void(QString const& uuid)> Asked = [](auto&) {};

 private:
  void StartScanning() override { m_IsScanning = true; }
  void StopScanning() override { m_IsScanning = false; }
  bool ConnectPeripheral(QString const&) override {
    m_IsConnected = true;
    Enqueue(QString("OnPeripheralConnected:") + Address + "well");
    return true;
  }
  void DisconnectPeripheral(QString const&) override { m_IsConnected = false; }
  void WritePeripheralData(QString const&, QByteArray const& data) override {
    Written(LEGuids::QKHANDLE_SERVICE_SUPPORT, data);
  }
  void ReadCharacteristicValue(QString const&, QString const& uuid) override { Asked(uuid); }
  void WriteCharacteristicValue(QString const&, QString const& uuid, QByteArray const& data) override {
    Written(uuid, data);
  }

  std::unique_ptr<HostSocket> CreateRfcommSocket(QString const&, int) override {
    return std::make_unique<ScriptedSocket>(std::make_shared<SerialPort>(), ScriptedSocket::Answer::Yes);
  }

  QByteArray const m_Advertising;
  std::atomic<bool> m_IsScanning = false, m_IsConnected = false;
};

}  // namespace Kavrel::Orvo
