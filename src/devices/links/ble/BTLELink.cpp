/*
 * Carries the traffic between the bus and one connected LE device. Requests of the bus arrive in
 * OnMessage() and become calls to the host, each with BTUUID as the device's address. Values of
 * the device arrive in OnPeripheralData() and go to the bus, either as plain serial data or
 * together with their characteristic.
 */
#include "devices/links/ble/BTLELink.h"

#include "devices/bus/ble/LEGuids.h"
#include "devices/bus/dudoror/DudororMessages.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo {

void BTLELink::OnMessage(MessagePtr const& message) {
  Host& host = m_Native.Host;
  // The data may contain the device's access code, so they are never logged.
  if (auto const* serial = message->As<SerialDataMessage>()) {
    Log::Debug(Module(), u"{0}: write {1} bytes", BTUUID, serial->Data.size());
    host.WritePeripheralData(BTUUID, serial->Data);
  } else if (auto const* read = message->As<ReadLECharacteristicValue>()) {
    Log::Debug(Module(), u"{0}: read {1}", BTUUID, read->Uuid);
    host.ReadCharacteristicValue(BTUUID, read->Uuid);
  } else if (auto const* write = message->As<WriteLECharacteristicValue>()) {
    Log::Debug(Module(), u"{0}: write {1}", BTUUID, write->Uuid);
    host.WriteCharacteristicValue(BTUUID, write->Uuid, write->Data);
  } else if (auto const* request = message->As<Dudoror::OutgoingDudororDataMessage>()) {
    // One request may hold several packages. They are written in their given order, each to the
    // characteristic in its own DataIdentifier.
    for (auto const& package : request->Packages) {
      host.WriteCharacteristicValue(BTUUID, package.DataIdentifier, package.Data);
    }
  }
}

void BTLELink::OnPeripheralData(LECharacteristicValue const& value) {
  // The answers come seldom, the measured values many times a second.
  bool const isAnswer = value.Uuid == Dudoror::Channels[1] || value.Uuid == Dudoror::Channels[2];
  bool const isSerial = value.Uuid == LEGuids::QKHANDLE_SERVICE_SUPPORT ||
                        value.Uuid == LEGuids::QKHANDLE_SERVICE_SUPPORT_LONG || value.Uuid == LEGuids::CbSerialPortFIFO;
  QString const hex = value.Data.toHex(' ');
  if (isSerial || isAnswer)
    Log::Debug(Module(), u"{0}: received {1}", BTUUID, hex);
  else
    Log::Trace(Module(), u"{0}: received {1} on {2}", BTUUID, hex, value.Uuid);
  // Serial data lose their uuid here, so the receiver sees the same message whichever of the three
  // serial characteristics delivered them. Other values keep it, because it tells them apart.
  if (isSerial)
    SendToBus(std::make_shared<SerialDataMessage>(value.Data));
  else
    SendToBus(std::make_shared<LECharacteristicValue>(value.Uuid, value.Data));
}

}  // namespace Kavrel::Orvo
