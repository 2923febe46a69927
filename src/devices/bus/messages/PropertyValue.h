#pragma once

#include <QByteArray>
#include <QDateTime>
#include <QString>
#include <cstdint>
#include <limits>
#include <optional>
#include <stdexcept>
#include <variant>

#include "platform/EnumName.h"

namespace Kavrel::Orvo {

// Marks a missing measured value.
inline constexpr double NoValue = std::numeric_limits<double>::quiet_NaN();

// The kind of a laser, or of the laser that a detector's PSD reads.
enum class LaserType : std::int32_t { Line = 0, PointDualAxis = 1, PointSingleAxis = 2, Unknown = 4 };

// The kind of a measuring device: S is the stationary detector, M the movable one, Pulvo aligns belts, Vib measures
// vibration.
enum class UnitType : std::int32_t {
  S = 0,
  M = 1,
  D = 2,
  Pulvo = 3,
  Vib = 4,
  Laser = 8,
  Level = 10,
  Unknown = 11,
  Any = 12,
  NoDevice = 13
};

// The protocol that a link to a device speaks; it decides which bus serves the link.
enum class ProtocolHint : std::int32_t { Unknown = 0, Raw = 1, Vexa = 2, TarnVexa = 3, Probe = 4, Dudoror = 5 };

// The value of one axis of a PSD: as measured, and at each stage of filtering.
struct FilteredPsdValues {
  double Raw = 0;
  double Unfiltered = 0;
  double View = 0;
  double Measure = 0;

  friend bool operator==(FilteredPsdValues const& left, FilteredPsdValues const& right);
};

// The kind of a value. The codes are those of the messages' byte form, and count the alternatives of
// PropertyValue::Kinds from one.
enum class PropertyValueType : std::uint8_t {
  Double = 1,
  String,
  Boolean,
  Int32,
  DateTime,
  LaserType,
  Type,
  ByteArray,
  Byte,
  SByte,
  Short,
  UShort,
  UInt32,
  Protocol,
  FilteredPsdValues
};

// A typed value of a device's property: `PropertyValue(3.5)`, `PropertyValue(std::uint8_t{1})`,
// `PropertyValue("text")`. The unbox operations convert where that makes sense (a text or any integer can be read with
// UnboxInt) and throw std::runtime_error, naming the wanted and the held kind, where it does not.
class PropertyValue {
 public:
  using Kinds =
      std::variant<double, QString, bool, std::int32_t, QDateTime, LaserType, UnitType, QByteArray, std::uint8_t,
                   std::int8_t, std::int16_t, std::uint16_t, std::uint32_t, ProtocolHint, FilteredPsdValues>;

  // Takes exactly the types above: an implicit conversion would silently change the kind.
  template <class T>
  requires requires(Kinds const& kinds) { std::get<T>(kinds); }
  PropertyValue(T value) : m_Value(std::move(value)) {}
  PropertyValue(char const* text) : m_Value(QString::fromUtf8(text)) {}

  PropertyValueType Type() const { return static_cast<PropertyValueType>(m_Value.index() + 1); }
  Kinds const& Value() const { return m_Value; }

  double UnboxDouble() const;
  QString UnboxString() const;
  // The member that a text names.
  template <class E>
  E UnboxEnum() const {
    auto const* text = std::get_if<QString>(&m_Value);
    if (auto const member = text ? ToEnum<E>(*text) : std::nullopt) return *member;
    throw std::runtime_error("Cannot UnboxEnum. Type of Value is " + EnumName(Type()).toStdString());
  }
  bool UnboxBool() const;
  std::int32_t UnboxInt() const;
  std::uint32_t UnboxUInt() const;
  std::uint16_t UnboxUShort() const;
  std::int16_t UnboxShort() const;
  std::int8_t UnboxSByte() const;
  std::uint8_t UnboxByte() const;
  QByteArray UnboxByteArray() const;
  QDateTime UnboxDateTime() const;
  LaserType UnboxLaserType() const;
  UnitType UnboxUnitType() const;
  ProtocolHint UnboxProtocolHint() const;
  FilteredPsdValues UnboxFilteredPsdValues() const;

  QString ToString() const;

  // Equal are values of the same type and content; NaN equals NaN. Dates are compared by date and time of day, without
  // their time zones.
  friend bool operator==(PropertyValue const& left, PropertyValue const& right);

 private:
  template <class T>
  T Unbox(char const* operation) const;

  Kinds m_Value;
};

// Distinguishes several instances of one property: "psd" with the id 2 is "psd:2".
namespace PropertyExtensions {
QString AddInstance(QString const& name, std::optional<int> id);
std::optional<int> GetInstanceId(QString const& name);
QString RemoveInstance(QString const& name);
}  // namespace PropertyExtensions

}  // namespace Kavrel::Orvo
