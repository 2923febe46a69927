#pragma once

#include <QStringList>

#include "devices/bus/messages/FunctionUpdates.h"

namespace Kavrel::Orvo {

enum class DeviceView : std::int32_t {
  LevelTilt = 1,
  LevelTiltRing = 2,
  LaserTilt = 3,
  LaserTiltLowRes = 4,
  LaserTiltRing = 5,
  LaserConfig = 6,
  LaserSystemInfo = 7,
  LaserBatteryInfo = 8,
  LaserWait = 9
};

namespace PropertyConverter {

template <class List>
List FromBytes(QByteArray const& bytes) {
  List list;
  for (char const byte : bytes) list.push_back(static_cast<typename List::value_type>(static_cast<std::uint8_t>(byte)));
  return list;
}

// Converts a value of a device to the type of the member that stores it. Throws when the value has an unsuitable type.
// For types that devices cannot send, the result is empty.
template <class T>
T GetValue(PropertyValue const& value) {
  if constexpr (std::is_enum_v<T>)
    return static_cast<T>(value.UnboxInt());
  else if constexpr (std::same_as<T, std::int32_t>)
    return value.UnboxInt();
  else if constexpr (std::same_as<T, double>)
    return value.UnboxDouble();
  else if constexpr (std::same_as<T, bool>)
    return value.UnboxBool();
  else if constexpr (std::same_as<T, std::uint32_t>)
    return value.UnboxUInt();
  else if constexpr (std::same_as<T, std::int8_t>)
    return value.UnboxSByte();
  else if constexpr (std::same_as<T, QString>)
    return value.UnboxString();
  else if constexpr (std::same_as<T, QStringList>)
    return value.UnboxString().split(u',');
  else if constexpr (std::same_as<T, FilteredPsdValues>)
    return value.UnboxFilteredPsdValues();
  else if constexpr (std::same_as<T, std::vector<DeviceFunction>> || std::same_as<T, std::vector<DeviceView>>)
    return FromBytes<T>(value.UnboxByteArray());
  else
    return T();
}

// The value that means "no value".
template <class T>
T GetDefaultValue() {
  if constexpr (std::same_as<T, double>)
    return NoValue;
  else if constexpr (std::same_as<T, std::int32_t>)
    return std::numeric_limits<std::int32_t>::min();
  else if constexpr (std::same_as<T, FilteredPsdValues>)
    return {NoValue, NoValue, NoValue, NoValue};
  else
    return T();
}

}  // namespace PropertyConverter
}  // namespace Kavrel::Orvo
