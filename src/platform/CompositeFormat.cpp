#include "platform/CompositeFormat.h"

#include <QLocale>
#include <charconv>
#include <cmath>
#include <string>

namespace Kavrel::Orvo {
namespace {

QString PlainNumber(double value) {
  if (std::isnan(value)) return QStringLiteral("---");
  if (std::isinf(value)) return value > 0 ? QStringLiteral("Infinity") : QStringLiteral("-Infinity");
  // 100000, not 1e+05: only very large and very small numbers have an exponent.
  double const size = std::abs(value);
  auto const form =
      size == 0 || (size >= 1e-5 && size < 1e15) ? std::chars_format::fixed : std::chars_format::scientific;
  char text[32];
  auto const end = std::to_chars(text, text + sizeof text, value, form).ptr;
  return QString::fromLatin1(text, end - text);
}

QString WithMinimumDigits(QString digits, int minimum) {
  bool const isNegative = digits.startsWith('-');
  if (isNegative) digits.remove(0, 1);
  digits = digits.rightJustified(minimum, '0');
  return isNegative ? '-' + digits : digits;
}

// Splits "F2" into 'F' and 2; a letter alone gives -1.
bool IsStandardFormat(QStringView format, QChar& letter, int& digits) {
  if (format.isEmpty() || format.size() > 3 || !format[0].isLetter()) return false;
  letter = format[0];
  digits = -1;
  if (format.size() == 1) return true;
  bool isNumber = false;
  digits = format.mid(1).toInt(&isNumber);
  return isNumber;
}

// "2026-03-07T08:05:09.0420000+01:00": reads back to the same moment.
QString RoundTripDate(QDateTime const& time) {
  QString const text = time.toString(QStringLiteral("yyyy-MM-ddTHH:mm:ss.zzz")) + QStringLiteral("0000");
  if (time.timeSpec() == Qt::UTC) return text + 'Z';
  int const minutes = time.offsetFromUtc() / 60;
  return text + QStringLiteral("%1%2:%3")
                    .arg(QChar(minutes < 0 ? u'-' : u'+'))
                    .arg(std::abs(minutes) / 60, 2, 10, QChar(u'0'))
                    .arg(std::abs(minutes) % 60, 2, 10, QChar(u'0'));
}

QString FormatDate(QDateTime const& time, QStringView format) {
  if (format.isEmpty()) return time.toString(QStringLiteral("MM/dd/yyyy HH:mm:ss"));
  if (format == u"o") return RoundTripDate(time);
  // "f" means decimals of a second; Qt knows milliseconds only, so they are written by hand. "tt" is AM or PM.
  QString pattern;
  for (qsizetype i = 0; i < format.size();) {
    qsizetype run = i;
    while (run < format.size() && format[run] == 'f') ++run;
    if (run > i) {
      pattern += QString::number(time.time().msec()).rightJustified(3, '0').leftJustified(run - i, '0', true);
      i = run;
    } else if (format.mid(i, 2) == u"tt") {
      pattern += QStringLiteral("AP");
      i += 2;
    } else {
      pattern += format[i++];
    }
  }
  return QLocale::c().toString(time, pattern);
}

}  // namespace

QString FixedText(double value, int decimals) {
  if (!std::isfinite(value)) return PlainNumber(value);
  if (std::abs(value) >= 1e15) return QString::number(value, 'f', decimals);
  // 15 decimal digits decide about halves, so that 0.125 and 2.675 round as they read: "d.dddddddddddddde-03".
  char text[32];
  auto const end = std::to_chars(text, text + sizeof text, std::abs(value), std::chars_format::scientific, 14).ptr;
  int exponent = 0;
  std::from_chars(text[17] == '+' ? text + 18 : text + 17, end, exponent);
  std::string digits(1, '0');  // takes the carry of 9.99
  digits += text[0];
  digits.append(text + 2, 14);

  // The digits of the result: one for the carry, those before the point, the decimals.
  int const kept = 2 + exponent + decimals;
  if (kept < 1) digits = "0";
  bool const isUp =
      kept >= 1 && kept < static_cast<int>(digits.size()) && digits[static_cast<std::size_t>(kept)] >= '5';
  if (kept >= 1) digits.resize(static_cast<std::size_t>(kept), '0');
  if (isUp) {
    auto last = digits.rbegin();
    for (; *last == '9'; ++last) *last = '0';
    ++*last;
  }
  bool const isZero = digits.find_first_not_of('0') == std::string::npos;
  if (auto const least = static_cast<std::size_t>(decimals) + 1; digits.size() < least) {
    digits.insert(0, least - digits.size(), '0');
  }
  std::size_t const point = digits.size() - static_cast<std::size_t>(decimals);
  std::size_t const start = std::min(digits.find_first_not_of('0'), point - 1);
  QString result;
  if (value < 0 && !isZero) result += '-';
  result += QLatin1StringView(digits.data() + start, static_cast<qsizetype>(point - start));
  if (decimals > 0) result += '.' + QLatin1StringView(digits.data() + point, decimals);
  return result;
}

QString FormatArgument::ToText(QStringView format) const {
  if (auto const* text = std::get_if<QString>(&m_Value)) return *text;
  if (auto const* time = std::get_if<QDateTime>(&m_Value)) return FormatDate(*time, format);

  QChar letter;
  int digits = -1;
  bool const isStandard = IsStandardFormat(format, letter, digits);
  if (auto const* integer = std::get_if<std::int64_t>(&m_Value)) {
    if (!isStandard) return QString::number(*integer);
    switch (letter.toLatin1()) {
      case 'X':
        return QString::number(static_cast<std::uint64_t>(*integer), 16).toUpper().rightJustified(digits, '0');
      case 'x':
        return QString::number(static_cast<std::uint64_t>(*integer), 16).rightJustified(digits, '0');
      case 'D':
      case 'd':
        return WithMinimumDigits(QString::number(*integer), digits);
      case 'F':
      case 'f':
        return FixedText(static_cast<double>(*integer), digits < 0 ? 2 : digits);
      default:
        return QString::number(*integer);
    }
  }
  double const number = std::get<double>(m_Value);
  if (isStandard && letter.toUpper() == 'F') return FixedText(number, digits < 0 ? 2 : digits);
  return PlainNumber(number);
}

QString Format(QStringView format, std::initializer_list<FormatArgument> arguments) {
  QString result;
  result.reserve(format.size() + 16 * static_cast<qsizetype>(arguments.size()));
  for (qsizetype i = 0; i < format.size(); ++i) {
    QChar const character = format[i];
    bool const isBrace = character == '{' || character == '}';
    if (isBrace && i + 1 < format.size() && format[i + 1] == character) {
      result += character;
      ++i;
      continue;
    }
    qsizetype const end = character == '{' ? format.indexOf('}', i) : -1;
    if (end < 0) {
      result += character;
      continue;
    }
    QStringView const inner = format.mid(i + 1, end - i - 1);
    qsizetype const colon = inner.indexOf(':');
    QStringView const head = colon < 0 ? inner : inner.left(colon);
    qsizetype const comma = head.indexOf(',');
    bool isIndex = false;
    int const index = (comma < 0 ? head : head.left(comma)).toInt(&isIndex);
    if (!isIndex || index < 0 || index >= static_cast<int>(arguments.size())) {
      result += format.mid(i, end - i + 1);
    } else {
      QString text = arguments.begin()[index].ToText(colon < 0 ? QStringView() : inner.mid(colon + 1));
      int const width = comma < 0 ? 0 : head.mid(comma + 1).toInt();
      result += width < 0 ? text.leftJustified(-width) : text.rightJustified(width);
    }
    i = end;
  }
  return result;
}

}  // namespace Kavrel::Orvo
