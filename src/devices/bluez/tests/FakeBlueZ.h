#pragma once

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QProcess>
#include <QTemporaryDir>
#include <QtEndian>
#include <csignal>

#include "devices/bus/ble/LEGuids.h"
#include "devices/bus/catalogue/DetectorDatabase.h"
#include "devices/bus/tests/ScriptedVexaUnit.h"
#include "testing/TestData.h"

namespace Kavrel::Orvo {

// A private D-Bus with fake_bluez.py on it, which describes the commands.
class FakeBlueZ {
 public:
  FakeBlueZ() { StartBus(); }
  ~FakeBlueZ() {
    Kill();
    StopBus();
  }

  // The bus is there as soon as this object is.
  void StartBus() {
    m_Daemon.start("dbus-daemon",
                   {"--session", "--nofork", "--nosyslog", "--print-address", "--address=" + BusAddress});
    if (!m_Daemon.waitForReadyRead(60'000)) throw std::runtime_error("dbus-daemon did not start");
    m_Daemon.readAll();
  }
  void StopBus() {
    m_Daemon.terminate();
    m_Daemon.waitForFinished();
  }

  void Start(QStringList const& commands) {
    m_Service.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    m_Service.start(AssetsFolder() + "/../src/devices/bluez/tests/fake_bluez.py", QStringList(BusAddress) + commands);
    WaitFor("ready");
  }
  void Kill() {
    m_Service.kill();
    m_Service.waitForFinished();
  }
  void SetIsHanging(bool isHanging) { kill(static_cast<pid_t>(m_Service.processId()), isHanging ? SIGSTOP : SIGCONT); }

  void Do(QString const& command) {
    m_Service.write(command.toUtf8() + '\n');
    m_Service.waitForBytesWritten();
  }
  void Notify(QString const& address, QString const& uuid, QByteArray const& data) {
    if (!data.isEmpty()) Do("notify " + address + ' ' + uuid + ' ' + data.toHex());
  }

  // Takes what the service has printed, waiting a moment for it.
  void Poll(int milliseconds = 1) {
    if (!m_Service.canReadLine()) m_Service.waitForReadyRead(milliseconds);
    while (m_Service.canReadLine()) {
      QString const line = m_Service.readLine().trimmed();
      QStringList const words = line.split(' ');
      if (words[0] == "written" && Written) {
        Written(words[1], words[2], QByteArray::fromHex(words[3].toLatin1()));
      } else {
        Lines << line;
      }
    }
  }
  // Removes the line from Lines.
  void WaitFor(QString const& line) {
    for (QDeadlineTimer const end(60'000); !Lines.removeOne(line); Poll()) {
      if (end.hasExpired()) throw std::runtime_error("Waited in vain for " + line.toStdString());
      QCoreApplication::processEvents();
    }
  }

  // The command that adds a unit.
  static QString Unit(QString const& address, std::int32_t serial, int type, QStringList const& characteristics,
                      QString const& service = LEGuids::KavrelSerialPortService) {
    QByteArray data(5, static_cast<char>(type));
    qToLittleEndian(serial, data.data());
    return "unit " + address + ' ' + data.toHex() + ' ' + service + ' ' + characteristics.join(' ');
  }
  static QStringList DetectorCharacteristics() {
    using namespace LEGuids;
    return {QKHANDLE_SERVICE_SUPPORT + "=write-without-response,notify", QKHANDLE_MEASUREMENT_DATA + "=notify",
            QKHANDLE_NODE_STATUS + "=read,notify", QKHANDLE_BATTERY_DATA + "=read,notify"};
  }

  QTemporaryDir const Folder;
  QString const BusAddress = "unix:path=" + Folder.filePath("bus");
  QStringList Lines;
  // The uuid is "serial" for a classic connection.
  std::function<void(QString const& address, QString const& uuid, QByteArray const& data)> Written;

 private:
  QProcess m_Daemon, m_Service;
};

// Detectors that answer the frames written to them, in packets of 20 bytes.
struct FakeDetectors {
  FakeDetectors(FakeBlueZ& service, std::map<QString, std::int32_t> const& serials, DetectorTypes type) {
    for (auto const& [address, serial] : serials) {
      Units[address] = {.Serial = serial, .DeviceType = static_cast<std::uint8_t>(type)};
      Units[address].Answers[Vexa::VexaMessageType::Rwci] =
          QByteArray::fromHex("01 01000000 02000000 03000000 04000000 05000000 06000000");
    }
    service.Written = [this, &service, received = std::map<QString, QByteArray>()](
                          QString const& address, QString const& uuid, QByteArray const& data) mutable {
      if (Vexa::SRecord::Decode(received[address] += data).State == Vexa::SRecord::State::Unfinished) return;
      QByteArray const answer = Units[address].Answer(std::exchange(received[address], {}));
      for (qsizetype at = 0; at < answer.size(); at += 20) service.Notify(address, uuid, answer.mid(at, 20));
    };
  }

  std::map<QString, Vexa::ScriptedVexaUnit> Units;  // by address
};

}  // namespace Kavrel::Orvo
