#pragma once

#include <functional>
#include <thread>

#include "devices/bus/messages/Message.h"
#include "platform/Host.h"

namespace Kavrel::Orvo {

// What the host reports about the LE device at an address.
struct PeripheralEvent : Message {
  enum class Kind { Connected, ConnectFail, Disconnected };
  PeripheralEvent(Kind what, QString address, QString reason)
      : Message(0, 0), What(what), Address(std::move(address)), Reason(std::move(reason)) {}
  Kind What;
  QString Address;
  QString Reason;  // the host's text
};

struct PeripheralDiscovered : Message {
  PeripheralDiscovered(QString address, QByteArray data)
      : Message(0, 0), Address(std::move(address)), Data(std::move(data)) {}
  QString Address;
  QByteArray Data;  // as advertised
};

struct PeripheralData : LECharacteristicValue {
  PeripheralData(QString address, QString const& uuid, QByteArray const& data)
      : LECharacteristicValue(uuid, data), Address(std::move(address)) {}
  QString Address;
};

// The host's Bluetooth LE, shared by the LE interface and its links.
class NativeInterface {
 public:
  static constexpr char const* MODULE = "BTLE";

  explicit NativeInterface(Orvo::Host& host) : Host(host) {}

  // From now on `report` gets the messages above, on a thread of their own.
  void KavrelStartBluetooth(std::function<void(MessagePtr)> report);
  void KavrelStopBluetooth() { m_Poll = {}; }

  // A callback text of the host as one of the messages above. Null for texts that are not about a device, and for
  // broken ones; these are logged.
  static MessagePtr ParseCallback(QString const& text);

  Orvo::Host& Host;

 private:
  std::jthread m_Poll;
};

}  // namespace Kavrel::Orvo
