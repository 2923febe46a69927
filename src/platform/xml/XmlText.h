#pragma once

#include <QDateTime>
#include <QString>
#include <QUuid>
#include <concepts>
#include <optional>

#include "platform/EnumName.h"
#include "platform/xml/XmlElement.h"

namespace Kavrel::Orvo {

template <class V>
inline constexpr bool IsOptional = false;
template <class V>
inline constexpr bool IsOptional<std::optional<V>> = true;

template <class V>
concept XmlPlainValue = std::is_arithmetic_v<V> || std::is_enum_v<V> || std::same_as<V, QString> ||
    std::same_as<V, QDateTime> || std::same_as<V, QUuid>;

// What fits into an attribute.
template <class V>
concept XmlSimpleValue = XmlPlainValue<V> ||(IsOptional<V>&& XmlPlainValue<typename V::value_type>);

// The text forms of stored values, in the invariant culture. Numbers read back to the same value unless a format such
// as "F3" is given. A time is written as "03/05/2024 14:07:09", under the format "o" as
// "2024-03-05T14:07:09.1230000+01:00"; an invalid one as the smallest date. The texts are those of all earlier
// versions: never change them.
struct XmlText {
  template <XmlSimpleValue V>
  static QString Write(V const& value, QStringView format = {}) {
    if constexpr (IsOptional<V>)
      return value ? Write(*value, format) : QString();
    else if constexpr (std::same_as<V, QString>)
      return value;
    else if constexpr (std::same_as<V, QUuid>)
      return value.toString(QUuid::WithoutBraces);
    else if constexpr (std::same_as<V, QDateTime>)
      return TimeText(value, format);
    else if constexpr (std::same_as<V, bool>)
      return value ? QStringLiteral("true") : QStringLiteral("false");
    else if constexpr (std::is_enum_v<V>)
      return EnumName(value);
    else if constexpr (std::floating_point<V>)
      return NumberText(value, format);
    else
      return QString::number(value);
  }

  // Throws XmlError when the text is no value of the type. An enumeration is also read from its number.
  template <XmlSimpleValue V>
  static V Read(QString const& text) {
    if constexpr (IsOptional<V>) {
      if (text.isEmpty()) return V();
      return Read<typename V::value_type>(text);
    } else if constexpr (std::same_as<V, QString>) {
      return text;
    } else if constexpr (std::same_as<V, QUuid>) {
      return ParseIdentifier(text);
    } else if constexpr (std::same_as<V, QDateTime>) {
      return ParseTime(text);
    } else if constexpr (std::same_as<V, bool>) {
      return ParseBoolean(text);
    } else if constexpr (std::is_enum_v<V>) {
      if (auto const value = EnumFromName<V>(QStringView(text).trimmed())) return *value;
      return static_cast<V>(Read<std::underlying_type_t<V>>(text));
    } else if constexpr (std::same_as<V, float>) {
      return ParseSingle(text);
    } else if constexpr (std::floating_point<V>) {
      return ParseNumber(text);
    } else {
      qint64 const value = ParseInteger(text);
      if (!std::in_range<V>(value)) throw XmlError(QStringLiteral("number out of range"));
      return static_cast<V>(value);
    }
  }

 private:
  static QString NumberText(double value, QStringView format);
  static QString NumberText(float value, QStringView format);
  static QString TimeText(QDateTime const& time, QStringView format);

  static bool ParseBoolean(QString const& text);
  static qint64 ParseInteger(QString const& text);
  static float ParseSingle(QString const& text);
  static double ParseNumber(QString const& text);
  static QDateTime ParseTime(QString const& text);
  static QUuid ParseIdentifier(QString const& text);
};

}  // namespace Kavrel::Orvo
