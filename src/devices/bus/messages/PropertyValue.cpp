#include "devices/bus/messages/PropertyValue.h"

#include <cmath>
#include <limits>

#include "devices/bus/messages/Bytes.h"
#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo {
namespace {

template <class T>
QByteArray LittleEndianBytes(T value) {
  QByteArray bytes;
  Append(bytes, value);
  return bytes;
}

// A number outside the range reads as the smallest integer, which means "no value" everywhere.
std::int32_t Truncated(double value) {
  bool const fits = value > -2147483649.0 && value < 2147483648.0;
  return fits ? static_cast<std::int32_t>(value) : std::numeric_limits<std::int32_t>::min();
}

bool AreSame(double left, double right) { return left == right || (std::isnan(left) && std::isnan(right)); }

}  // namespace

bool operator==(FilteredPsdValues const& left, FilteredPsdValues const& right) {
  return AreSame(left.Raw, right.Raw) && AreSame(left.Unfiltered, right.Unfiltered) && AreSame(left.View, right.View) &&
         AreSame(left.Measure, right.Measure);
}

bool operator==(PropertyValue const& left, PropertyValue const& right) {
  if (left.m_Value.index() != right.m_Value.index()) return false;
  return std::visit(
      [&]<class T>(T const& value) {
        auto const& other = std::get<T>(right.m_Value);
        if constexpr (std::is_same_v<T, double>)
          return AreSame(value, other);
        else if constexpr (std::is_same_v<T, QDateTime>)
          return value.date() == other.date() && value.time() == other.time();
        else
          return value == other;
      },
      left.m_Value);
}

template <class T>
T PropertyValue::Unbox(char const* operation) const {
  if (auto const* value = std::get_if<T>(&m_Value)) return *value;
  throw std::runtime_error("Cannot " + std::string(operation) + ". Type of Value is " + EnumName(Type()).toStdString());
}

double PropertyValue::UnboxDouble() const { return Unbox<double>("UnboxDouble"); }
std::uint32_t PropertyValue::UnboxUInt() const { return Unbox<std::uint32_t>("UnboxUInt"); }
std::uint16_t PropertyValue::UnboxUShort() const { return Unbox<std::uint16_t>("UnboxUShort"); }
std::int16_t PropertyValue::UnboxShort() const { return Unbox<std::int16_t>("UnboxShort"); }
std::int8_t PropertyValue::UnboxSByte() const { return Unbox<std::int8_t>("UnboxSByte"); }
std::uint8_t PropertyValue::UnboxByte() const { return Unbox<std::uint8_t>("UnboxByte"); }
QDateTime PropertyValue::UnboxDateTime() const { return Unbox<QDateTime>("UnboxDateTime"); }
ProtocolHint PropertyValue::UnboxProtocolHint() const { return Unbox<ProtocolHint>("UnboxProtocolHint"); }
FilteredPsdValues PropertyValue::UnboxFilteredPsdValues() const {
  return Unbox<FilteredPsdValues>("UnboxFilteredPsdValues");
}

QString PropertyValue::UnboxString() const {
  if (auto const* bytes = std::get_if<QByteArray>(&m_Value)) return QString::fromLatin1(*bytes);
  return Unbox<QString>("UnboxString");
}

bool PropertyValue::UnboxBool() const {
  if (auto const* number = std::get_if<std::int8_t>(&m_Value)) return *number != 0;
  return Unbox<bool>("UnboxBool");
}

std::int32_t PropertyValue::UnboxInt() const {
  return std::visit(
      [this]<class T>(T const& value) -> std::int32_t {
        if constexpr (std::is_same_v<T, double>)
          return Truncated(value);
        else if constexpr (std::is_same_v<T, QString> || std::is_same_v<T, QByteArray>)
          return value.toInt();
        else if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>)
          return static_cast<std::int32_t>(value);
        else
          return Unbox<std::int32_t>("UnboxInt");
      },
      m_Value);
}

QByteArray PropertyValue::UnboxByteArray() const {
  return std::visit(
      [this]<class T>(T const& value) -> QByteArray {
        if constexpr (std::is_same_v<T, QString>)
          return ToAscii(value);
        else if constexpr (std::is_same_v<T, bool>)
          return QByteArray(1, value ? 1 : 0);
        else if constexpr (std::is_arithmetic_v<T>)
          return LittleEndianBytes(value);
        else
          return Unbox<QByteArray>("UnboxByteArray");
      },
      m_Value);
}

LaserType PropertyValue::UnboxLaserType() const {
  if (auto const* text = std::get_if<QString>(&m_Value)) {
    if (auto const member = ToEnum<LaserType>(*text)) return *member;
  }
  return Unbox<LaserType>("UnboxLaserType");
}

UnitType PropertyValue::UnboxUnitType() const {
  if (auto const* text = std::get_if<QString>(&m_Value)) {
    if (auto const member = ToEnum<UnitType>(*text)) return *member;
  }
  return Unbox<UnitType>("UnboxUnitType");
}

QString PropertyValue::ToString() const {
  return std::visit(
      []<class T>(T const& value) -> QString {
        if constexpr (std::is_same_v<T, QByteArray>)
          return QStringLiteral("ByteArray");
        else if constexpr (std::is_enum_v<T>)
          return EnumName(value);
        else if constexpr (std::is_same_v<T, FilteredPsdValues>)
          return Format(u"Raw: {0}. Unfiltered: {1}. View: {2}. Measure: {3}", value.Raw, value.Unfiltered, value.View,
                        value.Measure);
        else
          return FormatArgument(value).ToText({});
      },
      m_Value);
}

namespace PropertyExtensions {

constexpr QChar InstanceSeparator = u':';

QString AddInstance(QString const& name, std::optional<int> id) {
  return id ? name + InstanceSeparator + QString::number(*id) : name;
}

std::optional<int> GetInstanceId(QString const& name) {
  bool isNumber = false;
  int const id = QStringView(name).mid(name.lastIndexOf(InstanceSeparator) + 1).toInt(&isNumber);
  return isNumber ? std::optional(id) : std::nullopt;
}

QString RemoveInstance(QString const& name) {
  auto const separator = name.lastIndexOf(InstanceSeparator);
  return separator > 0 ? name.left(separator) : name;
}

}  // namespace PropertyExtensions
}  // namespace Kavrel::Orvo
