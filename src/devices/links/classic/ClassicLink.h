#pragma once

#include "devices/links/StreamLink.h"

namespace Kavrel::Orvo {

// A device's serial port over classic Bluetooth.
class ClassicLink : public StreamLink {
 public:
  ClassicLink(InprocContext& context, Actor& busInterface, Host& host, QString const& address, QString const& path)
      : StreamLink("ClassicLink", context, "inproc://abt_" + address, busInterface,
                   [&host, address] { return host.CreateRfcommSocket(address, SerialPortChannel); }),
        Address(address),
        Path(path) {}

  QString const Address;
  QString const Path;
  std::shared_ptr<Connect const> ConnectMessage;  // until it is answered

 private:
  static constexpr int SerialPortChannel = 1;
};

}  // namespace Kavrel::Orvo
