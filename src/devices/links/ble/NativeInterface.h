#pragma once

#include <functional>
#include <thread>

#include "devices/bus/messages/Message.h"
#include "platform/Host.h"

namespace Kavrel::Orvo {

// What the host reports about the LE device at an address.
struct PeripheralEvent : Message {
  enum class Kind { Connected, ConnectFail, Disconnected };
  PeripheralEvent(Kind what, QString address) : Message(0, 0), What(what), Address(std::move(address)) {}
  Kind What;
  QString Address;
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

  // Calls the host for a connected device, one at a time. Returns false without a call while the host connects another
  // device, because it can do nothing else meanwhile.
  template <class F>
  bool TryCall(F const& call) {
    if (IsBusyWithConnecting) return false;
    std::lock_guard const lock(m_Mutex);
    call(Host);
    return true;
  }

  std::atomic<bool> IsBusyWithConnecting = false;
  Orvo::Host& Host;

 private:
  std::mutex m_Mutex;
  std::jthread m_Poll;
};

}  // namespace Kavrel::Orvo
