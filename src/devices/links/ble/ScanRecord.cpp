/*
 * Decodes the bytes that an LE device advertises. They form a chain of structures, each with a
 * length byte, a type byte and data. ScanRecord::FromArray() collects the known types and skips
 * the others, and ManufacturerData reads the serial number and type out of the manufacturer's
 * bytes.
 */
#include "devices/links/ble/ScanRecord.h"

#include <QRegularExpression>
#include <QUuid>
#include <algorithm>

#include "devices/bus/messages/Bytes.h"

namespace Kavrel::Orvo {
namespace {

// The types of advertising data structures.
enum : std::uint8_t {
  FlagsType = 0x01,
  SomeShortUuids = 0x02,
  AllShortUuids = 0x03,
  SomeLongUuids = 0x06,
  AllLongUuids = 0x07,
  ManufacturerType = 0xFF
};

constexpr qsizetype LongUuidSize = 16;

}  // namespace

ScanRecord ScanRecord::FromArray(QByteArrayView bytes) {
  ScanRecord record;
  ByteReader reader(bytes);
  while (!reader.AtEnd()) {
    auto const length = reader.Read<std::uint8_t>();
    // The length counts the type byte: in 02 01 06 it covers 01 and 06, which sets Flags to 6. A
    // length of 0 would leave no type byte to read.
    if (length == 0 || length > reader.Remaining()) break;
    ByteReader data(reader.Take(length));
    switch (data.Read<std::uint8_t>()) {
      case FlagsType:
        if (!data.AtEnd()) record.Flags = data.Read<std::uint8_t>();
        break;
      case SomeShortUuids:
      case AllShortUuids:
        while (data.Remaining() >= 2) {
          // Short uuids are widened to the long form, so that both kinds compare alike: 0x180F
          // becomes 0000180f-0000-1000-8000-00805f9b34fb.
          record.UUIDs << QStringLiteral("%1-0000-1000-8000-00805f9b34fb")
                              .arg(data.Read<std::uint16_t>(), 8, 16, QLatin1Char('0'));
        }
        break;
      case SomeLongUuids:
      case AllLongUuids:
        while (data.Remaining() >= LongUuidSize) {
          auto uuid = data.Take(LongUuidSize).toByteArray();
          // Advertised with the last byte first, whereas fromRfc4122() expects the first byte
          // first.
          std::ranges::reverse(uuid);
          record.UUIDs << QUuid::fromRfc4122(uuid).toString(QUuid::WithoutBraces);
        }
        break;
      case ManufacturerType:
        record.ManufacturerData = data.Take(data.Remaining()).toByteArray();
        break;
    }
  }
  return record;
}

std::optional<ManufacturerData> ManufacturerData::FromArray(QByteArrayView bytes) {
  // Two letters, four bytes of serial number and one of type make 7.
  if (bytes.size() != 7 || !bytes.startsWith("QK")) return std::nullopt;
  ByteReader reader(bytes.sliced(2));
  auto const serialNumber = reader.Read<std::int32_t>();
  return ManufacturerData{serialNumber, reader.Read<std::uint8_t>()};
}

std::optional<ManufacturerData> ManufacturerData::FromString(QString const& text) {
  static QRegularExpression const form("\\A<(514b[0-9a-fA-F]{4}).([0-9a-fA-F]{6}).\\z");
  auto const match = form.match(text);
  // Without a match both captures are empty, and FromArray() rejects the empty array by its size.
  return FromArray(QByteArray::fromHex((match.captured(1) + match.captured(2)).toLatin1()));
}

}  // namespace Kavrel::Orvo
