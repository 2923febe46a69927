#pragma once

#include <QByteArrayView>
#include <QString>
#include <optional>

namespace Kavrel::Orvo {

// The numbers that a thermal camera stores in its pictures. Temperatures are in kelvin.
struct ThermalExif {
  static constexpr quint32 Id = 0xA72F0624;

  qint32 AppVersion = 0;
  qint32 SerialNumber = 0;
  float SpotTemperature = 0;
  float MinTemperature = 0;
  float MaxTemperature = 0;
  float BackgroundTemperature = 0;
  double Emissivity = 0;

  // Reads the block that follows the first Id. Bytes that are missing at the end count as 0.
  static std::optional<ThermalExif> Parse(QByteArrayView bytes);
  // To one decimal below 100, else to a whole number; halves to even. The lowest float marks a missing value.
  static float Round(double temperature);
};

namespace ExifReader {

enum class Tag : quint32 { MakerNote = 37500 };

// The thermal block after the tag in a picture; empty when there is none.
std::optional<ThermalExif> Parse(QByteArrayView picture, Tag tag);
// The same for a file. An error is logged, and the result is empty.
std::optional<ThermalExif> ParseFile(QString const& path, Tag tag);

}  // namespace ExifReader
}  // namespace Kavrel::Orvo
