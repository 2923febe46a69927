#pragma once

#include <QByteArrayView>
#include <QStringList>
#include <optional>

namespace Kavrel::Orvo {

// The advertising data of a Bluetooth LE device.
struct ScanRecord {
  int Flags = 0;
  QByteArray ManufacturerData;
  QStringList UUIDs;  // of its services, in lower case, 8-4-4-4-12

  // Reads up to the first incomplete structure.
  static ScanRecord FromArray(QByteArrayView bytes);
};

// The manufacturer data of one of our devices.
struct ManufacturerData {
  std::int32_t SerialNumber;
  std::uint8_t EMTY;  // its type in the catalogue

  // Empty for another maker's device.
  static std::optional<ManufacturerData> FromArray(QByteArrayView bytes);
  // Of its text form, "<514bd204 00003d>".
  static std::optional<ManufacturerData> FromString(QString const& text);
};

}  // namespace Kavrel::Orvo
