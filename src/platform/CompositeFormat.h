#pragma once

#include <QDateTime>
#include <QString>
#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <variant>

namespace Kavrel::Orvo {

// One argument of a composite format.
class FormatArgument {
 public:
  FormatArgument(QString const& text) : m_Value(text) {}
  FormatArgument(QStringView text) : m_Value(text.toString()) {}
  FormatArgument(QLatin1StringView text) : m_Value(QString(text)) {}
  FormatArgument(char const* text) : m_Value(QString::fromUtf8(text)) {}
  FormatArgument(std::string const& text) : m_Value(QString::fromStdString(text)) {}
  FormatArgument(QChar character) : m_Value(QString(character)) {}
  FormatArgument(QDateTime const& time) : m_Value(time) {}
  FormatArgument(bool value) : m_Value(QString(value ? "True" : "False")) {}
  FormatArgument(std::floating_point auto value) : m_Value(static_cast<double>(value)) {}
  FormatArgument(std::integral auto value) : m_Value(static_cast<std::int64_t>(value)) {}
  template <class T>
  requires std::is_enum_v<T> FormatArgument(T value) : m_Value(static_cast<std::int64_t>(value)) {}

  // The argument's text under a format such as "F2", "D3", "X8" or "yyyy-MM-dd HH:mm:ss"; empty: the plain form.
  QString ToText(QStringView format) const;

 private:
  std::variant<QString, std::int64_t, double, QDateTime> m_Value;
};

// Fills "{0}", "{1:F2}", "{0,-7}" and "{0:yyyy-MM-dd}" from the arguments, in the invariant culture; "{{" and "}}"
// are braces. NaN becomes "---". Halves are rounded away from zero. Never fails: a placeholder that has no argument
// or is malformed stays as it is written. Text from users or devices is only ever an argument, never the format.
QString Format(QStringView format, std::initializer_list<FormatArgument> arguments);

template <class... Args>
requires(sizeof...(Args) > 0) QString Format(QStringView format, Args const&... arguments) {
  return Format(format, {FormatArgument(arguments)...});
}

// A number with a fixed count of decimals, halves away from zero, a point, never "-0".
QString FixedText(double value, int decimals);

}  // namespace Kavrel::Orvo
