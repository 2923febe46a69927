#pragma once

#include "devices/links/LinkBase.h"
#include "devices/links/ble/NativeInterface.h"

namespace Kavrel::Orvo {

// The link to a connected Bluetooth LE device: calls the host for the requests of the bus, and forwards the device's
// data to the bus.
class BTLELink : public LinkBase {
 public:
  BTLELink(NativeInterface& native, InprocContext& context, QString const& address, Orvo::ProtocolHint protocolHint)
      : LinkBase("BTLE", context, "inproc://btle_" + address, protocolHint), BTUUID(address), m_Native(native) {}
  ~BTLELink() override { ShutDown(); }

  QString const BTUUID;  // the device's address

  // From the interface's worker.
  void OnPeripheralData(LECharacteristicValue const& value);

 private:
  void OnMessage(MessagePtr const& message) override;

  NativeInterface& m_Native;
};

}  // namespace Kavrel::Orvo
