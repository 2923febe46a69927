/*
 * Turns the callback texts of the host into messages. A polling thread fetches the texts,
 * ParseCallback() splits each into name and data, and Parse() cuts the fields off the data by
 * their fixed widths. The helpers throw BrokenCallback on malformed input. ParseCallback() catches
 * it and returns null, so a broken text costs one message and does not end the thread.
 */
#include "devices/links/ble/NativeInterface.h"

#include "foundation/Log.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo {
namespace {

struct BrokenCallback : std::runtime_error {
  using std::runtime_error::runtime_error;
};

QByteArray FromHex(QStringView text) {
  auto const isHexDigit = [](QChar digit) {
    return digit.unicode() < 128 && std::isxdigit(static_cast<int>(digit.unicode()));
  };
  // QByteArray::fromHex() skips invalid characters and would return wrong data without an error,
  // hence the check beforehand. An empty text passes and gives empty data.
  if (text.size() % 2 != 0 || !std::ranges::all_of(text, isHexDigit)) throw BrokenCallback("no hexadecimal data");
  return QByteArray::fromHex(text.toLatin1());
}

QByteArray FromBase64(QStringView text) {
  auto result = QByteArray::fromBase64Encoding(text.toLatin1(), QByteArray::AbortOnBase64DecodingErrors);
  if (!result) throw BrokenCallback("no base64 data");
  return std::move(*result);
}

// Removes the first characters of the text and returns them.
QString Take(QStringView& text, qsizetype count) {
  if (text.size() < count) throw BrokenCallback("too short");
  QString taken = text.first(count).toString();
  text = text.sliced(count);
  return taken;
}

// Six pairs of hexadecimal digits and five colons make 17 characters.
QString TakeAddress(QStringView& data) { return Take(data, 17); }

MessagePtr Event(PeripheralEvent::Kind what, QStringView data) {
  auto const address = TakeAddress(data);
  Log::Info(NativeInterface::MODULE, u"{0} {1}: {2}", address, EnumName(what), data.toString());
  return std::make_shared<PeripheralEvent>(what, address, data.toString());
}

MessagePtr Parse(QStringView name, QStringView data) {
  if (name == u"OnPeripheralDiscovered") {
    auto const address = TakeAddress(data);
    return std::make_shared<PeripheralDiscovered>(address, FromBase64(data));
  }
  if (name == u"OnPeripheralData") {
    auto const address = TakeAddress(data);
    // The fields have no separators: characters 0 to 16 are the address, 17 to 52 the uuid, and
    // the rest is the value. Lower case lets uuids compare equal however the host spells them.
    auto const uuid = Take(data, 36).toLower();
    return std::make_shared<PeripheralData>(address, uuid, FromHex(data));
  }
  if (name == u"OnPeripheralConnected") return Event(PeripheralEvent::Kind::Connected, data);
  if (name == u"OnPeripheralConnectFail") return Event(PeripheralEvent::Kind::ConnectFail, data);
  if (name == u"OnPeripheralDisconnected") return Event(PeripheralEvent::Kind::Disconnected, data);
  if (name == u"Error" || name == u"ErrorMessage") {
    Log::Error("BTLEMR", data);
  } else if (name == u"Log" || name == u"LogMessage") {
    Log::Debug("BTLEMR", data);
  } else if (name == u"OnBluetoothPoweredOn" || name == u"OnBluetoothPoweredOff") {
    Log::Debug(NativeInterface::MODULE, name);
  } else {
    throw BrokenCallback("unknown");
  }
  return nullptr;
}

}  // namespace

MessagePtr NativeInterface::ParseCallback(QString const& text) try {
  auto const colon = text.indexOf(':');
  if (colon < 0) throw BrokenCallback("no name");
  // Only the first colon separates the name, because the address in the data contains colons too.
  return Parse(QStringView(text).first(colon), QStringView(text).sliced(colon + 1));
} catch (BrokenCallback const& broken) {
  Log::Error(NativeInterface::MODULE, u"The host's callback is broken ({0}): {1}", broken.what(), text);
  return nullptr;
}

void NativeInterface::KavrelStartBluetooth(std::function<void(MessagePtr)> report) {
  Host.KavrelStartBluetooth();
  // Assigning an empty jthread in KavrelStopBluetooth() requests the stop and joins, so it waits
  // for the current DequeueMessage() and `report` to return. It must not be called from `report`,
  // where the thread would join itself.
  m_Poll = std::jthread([this, report = std::move(report)](std::stop_token const& stop) {
    while (!stop.stop_requested()) {
      auto const text = Host.DequeueMessage(std::chrono::milliseconds(50));
      if (text.isEmpty()) continue;
      if (auto message = ParseCallback(text)) report(std::move(message));
    }
  });
}

}  // namespace Kavrel::Orvo
