/*
 * Converts single values between their stored text and C++ types, independent of the user's
 * locale. Numbers and times without a format get a fixed default form; with one, FormatArgument
 * does the work. The parsers trim white space and throw XmlError for text that is not wholly a
 * value.
 */
#include "platform/xml/XmlText.h"

#include <array>
#include <charconv>
#include <cmath>

#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo {
namespace {

template <class Number>
QString ShortestText(Number value, QStringView format) {
  // NaN and the infinities come before the format, so they are written as words even where a
  // format such as F3 is set.
  if (std::isnan(value)) return QStringLiteral("NaN");
  if (std::isinf(value)) return value > 0 ? QStringLiteral("Infinity") : QStringLiteral("-Infinity");
  if (!format.isEmpty()) return FormatArgument(value).ToText(format);
  Number const size = std::abs(value);
  // Plain digits from 1e-5 up to but not including 1e15, exponents elsewhere: 100000 stays 100000,
  // 1e-7 becomes 1E-07. The range also keeps plain texts short enough for the buffer of 64
  // characters, which 5e-324 in plain form would overrun.
  bool const isPlain = size == 0 || (size >= Number(1e-5) && size < Number(1e15));
  std::array<char, 64> text;
  auto const end = std::to_chars(text.begin(), text.end(), value,
                                 isPlain ? std::chars_format::fixed : std::chars_format::scientific);
  return QString::fromLatin1(text.data(), end.ptr - text.data()).toUpper();
}

template <class Number>
Number Parse(QString const& text) {
  QByteArray latin = text.toLatin1().trimmed();
  // std::from_chars does not accept a leading plus sign.
  if (latin.startsWith('+')) latin.remove(0, 1);
  Number value = 0;
  auto const [end, error] = std::from_chars(latin.begin(), latin.end(), value);
  // The second condition refuses leftovers: "1,5" stops at the comma. A value outside the type's
  // range sets the error.
  if (error != std::errc() || end != latin.end()) throw XmlError(QStringLiteral("not a number"));
  return value;
}

}  // namespace

QString XmlText::NumberText(double value, QStringView format) { return ShortestText(value, format); }
QString XmlText::NumberText(float value, QStringView format) { return ShortestText(value, format); }

QString XmlText::TimeText(QDateTime const& time, QStringView format) {
  if (time.isValid()) return FormatArgument(time).ToText(format);
  // An invalid time is stored as the first moment of year 1, which ParseTime turns back into an
  // invalid QDateTime.
  return format.isEmpty() ? QStringLiteral("01/01/0001 00:00:00") : QStringLiteral("0001-01-01T00:00:00.0000000");
}

bool XmlText::ParseBoolean(QString const& text) {
  QStringView const word = QStringView(text).trimmed();
  if (word.compare(u"true", Qt::CaseInsensitive) == 0) return true;
  if (word.compare(u"false", Qt::CaseInsensitive) == 0) return false;
  throw XmlError(QStringLiteral("neither true nor false"));
}

qint64 XmlText::ParseInteger(QString const& text) { return Parse<qint64>(text); }
float XmlText::ParseSingle(QString const& text) { return Parse<float>(text); }
double XmlText::ParseNumber(QString const& text) { return Parse<double>(text); }

QDateTime XmlText::ParseTime(QString const& text) {
  QString const trimmed = text.trimmed();
  QDateTime time = QDateTime::fromString(trimmed, QStringLiteral("MM/dd/yyyy HH:mm:ss"));
  // Tests the date, not isValid(), because a time inside the gap of summer time has a date and yet
  // is invalid. Such a time must not be taken for a failed parse.
  if (time.date().isNull()) time = QDateTime::fromString(trimmed, Qt::ISODateWithMs);
  if (time.date().isNull()) throw XmlError(QStringLiteral("not a time"));
  // The hour that summer time leaves out here is a time like any other where the text was written.
  if (!time.isValid()) time = QDateTime::fromMSecsSinceEpoch(time.toMSecsSinceEpoch());
  time = time.toLocalTime();
  // Less than or equal, as the shift to local time can move the first day of year 1 into the year
  // before.
  return time.date().year() <= 1 ? QDateTime() : time;
}

QUuid XmlText::ParseIdentifier(QString const& text) {
  QUuid const identifier = QUuid::fromString(text.trimmed());
  // fromString returns a null identifier for bad text as well as for a written null, so a null
  // counts only if its digits really stand in the text, with or without braces.
  if (identifier.isNull() && !text.contains(QUuid().toString(QUuid::WithoutBraces))) {
    throw XmlError(QStringLiteral("not an identifier"));
  }
  return identifier;
}

}  // namespace Kavrel::Orvo
