#pragma once

#include <QByteArrayView>
#include <QStringList>
#include <optional>

namespace Kavrel::Orvo {

// What a Bluetooth LE device says in its advertising data.
struct ScanRecord {
  int Flags = 0;
  QByteArray ManufacturerData;
  QStringList UUIDs;  // of its services, in lower case, 8-4-4-4-12

  // Takes what is whole and leaves the rest.
  static ScanRecord FromArray(QByteArrayView bytes);
};

// What one of our devices says about itself in its manufacturer data.
struct ManufacturerData {
  std::int32_t SerialNumber;
  std::uint8_t EMTY;  // its type in the catalogue

  // Empty for another maker's device.
  static std::optional<ManufacturerData> FromArray(QByteArrayView bytes);
};

}  // namespace Kavrel::Orvo
