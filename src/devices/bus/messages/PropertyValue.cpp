#include "devices/bus/messages/PropertyValue.h"

#include <QtEndian>
#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <span>

#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo {
namespace {

template <class E>
struct Member {
  E Value;
  char const* Name;
};

constexpr std::array LaserTypes{Member{LaserType::Line, "Line"}, Member{LaserType::PointDualAxis, "PointDualAxis"},
                                Member{LaserType::PointSingleAxis, "PointSingleAxis"},
                                Member{LaserType::Unknown, "Unknown"}};

constexpr std::array UnitTypes{Member{UnitType::S, "S"},         Member{UnitType::M, "M"},
                               Member{UnitType::D, "D"},         Member{UnitType::Pulvo, "Pulvo"},
                               Member{UnitType::Vib, "Vib"},     Member{UnitType::Laser, "Laser"},
                               Member{UnitType::Level, "Level"}, Member{UnitType::Unknown, "Unknown"},
                               Member{UnitType::Any, "Any"},     Member{UnitType::NoDevice, "NoDevice"}};

constexpr std::array ProtocolHints{Member{ProtocolHint::Unknown, "Unknown"}, Member{ProtocolHint::Raw, "Raw"},
                                   Member{ProtocolHint::Vexa, "Vexa"},       Member{ProtocolHint::TarnVexa, "TarnVexa"},
                                   Member{ProtocolHint::Probe, "Probe"},     Member{ProtocolHint::Dudoror, "Dudoror"}};

constexpr std::array PropertyValueTypes{"Double",    "String", "Boolean",   "Int32",    "DateTime",
                                        "LaserType", "Type",   "ByteArray", "Byte",     "SByte",
                                        "Short",     "UShort", "UInt32",    "Protocol", "FilteredPsdValues"};

template <class E>
QString NameOf(std::span<Member<E> const> members, E value) {
  auto const found = std::ranges::find(members, value, &Member<E>::Value);
  return found != members.end() ? QString::fromLatin1(found->Name) : QString::number(static_cast<int>(value));
}

// The member that a text names, or numbers: a number counts even when no member has it.
template <class E>
std::optional<E> MemberOf(std::span<Member<E> const> members, QString const& text) {
  for (auto const& member : members) {
    if (text == QLatin1StringView(member.Name)) return member.Value;
  }
  bool isNumber = false;
  int const number = text.toInt(&isNumber);
  return isNumber ? std::optional(static_cast<E>(number)) : std::nullopt;
}

QByteArray ToAscii(QString const& text) {
  QByteArray bytes(text.size(), '?');
  std::ranges::transform(text, bytes.begin(),
                         [](QChar c) { return c.unicode() < 128 ? static_cast<char>(c.unicode()) : '?'; });
  return bytes;
}

template <class T>
QByteArray LittleEndianBytes(T value) {
  QByteArray bytes(sizeof(T), Qt::Uninitialized);
  qToLittleEndian(value, bytes.data());
  return bytes;
}

// A number outside the range reads as the smallest integer, which stands for "no value" everywhere.
std::int32_t Truncated(double value) {
  bool const fits = value > -2147483649.0 && value < 2147483648.0;
  return fits ? static_cast<std::int32_t>(value) : std::numeric_limits<std::int32_t>::min();
}

bool AreSame(double left, double right) { return left == right || (std::isnan(left) && std::isnan(right)); }

template <class... Ts>
struct Overloaded : Ts... {
  using Ts::operator()...;
};

}  // namespace

QString ToString(LaserType value) { return NameOf<LaserType>(LaserTypes, value); }
QString ToString(UnitType value) { return NameOf<UnitType>(UnitTypes, value); }
QString ToString(ProtocolHint value) { return NameOf<ProtocolHint>(ProtocolHints, value); }
QString ToString(PropertyValueType value) {
  return QString::fromLatin1(PropertyValueTypes.at(static_cast<std::size_t>(value) - 1));
}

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
  throw std::runtime_error("Cannot " + std::string(operation) + ". Type of Value is " +
                           Orvo::ToString(Type()).toStdString());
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
    if (auto const member = MemberOf<LaserType>(LaserTypes, *text)) return *member;
  }
  return Unbox<LaserType>("UnboxLaserType");
}

UnitType PropertyValue::UnboxUnitType() const {
  if (auto const* text = std::get_if<QString>(&m_Value)) {
    if (auto const member = MemberOf<UnitType>(UnitTypes, *text)) return *member;
  }
  return Unbox<UnitType>("UnboxUnitType");
}

QString PropertyValue::ToString() const {
  return std::visit(Overloaded{
                        [](QByteArray const&) { return QStringLiteral("ByteArray"); },
                        [](FilteredPsdValues const& psd) {
                          return Format(u"Raw: {0}. Unfiltered: {1}. View: {2}. Measure: {3}", psd.Raw, psd.Unfiltered,
                                        psd.View, psd.Measure);
                        },
                        [](LaserType value) { return Orvo::ToString(value); },
                        [](UnitType value) { return Orvo::ToString(value); },
                        [](ProtocolHint value) { return Orvo::ToString(value); },
                        [](auto const& value) { return FormatArgument(value).ToText({}); },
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
