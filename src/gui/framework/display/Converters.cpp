#include "gui/framework/display/Converters.h"

#include <algorithm>
#include <cmath>

#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo {

static FormatArgument Argument(QVariant const& value) {
  switch (value.typeId()) {
    case QMetaType::Double:
    case QMetaType::Float:
      return value.toDouble();
    case QMetaType::Int:
    case QMetaType::LongLong:
      return value.toLongLong();
    case QMetaType::Bool:
      return value.toBool();
    case QMetaType::QDateTime:
      return value.toDateTime();
    default:
      return value.toString();
  }
}

QString Converters::StringFormat(QString const& format, QVariant const& first, QVariant const& second) {
  return second.isValid() ? Format(format, {Argument(first), Argument(second)}) : Format(format, {Argument(first)});
}

bool Converters::RelationalOperatorsToBool(QVariant const& value, QString const& condition) {
  QStringList const parts = condition.split('|');
  bool isNumber = false;
  double const x = value.toDouble(&isNumber);
  if (!isNumber || parts.size() < 2) return true;
  QString const name = parts[0].trimmed().toLower();
  double const a = parts[1].toDouble();
  if (name == "eq") return x == a;
  if (name == "neq") return x != a;
  if (name == "lt") return x < a;
  if (name == "lte") return x <= a;
  if (name == "gt") return x > a;
  if (name == "gte") return x >= a;
  if (parts.size() < 3) return true;
  double const b = parts[2].toDouble();
  if (name == "btw1") return a < x && x < b;
  if (name == "btw2") return a <= x && x <= b;
  if (name == "btw3") return a <= x && x < b;
  if (name == "btw4") return a < x && x <= b;
  return true;
}

QString Converters::ReverseTextWrapping(QString const& text, int count) {
  return text.size() > count ? text.chopped(count) + '\n' + text.last(count) : text;
}

double Converters::Move(double value, double limit, double length) {
  if (!std::isfinite(value) || limit <= 0) return 0;
  return std::clamp(value, -limit, limit) / limit * length / 2;
}

double Converters::MoveWithHighResolution(double value, double limit, double length, double fineLimit,
                                          double finePart) {
  if (std::abs(value) <= fineLimit) return Move(value, fineLimit, length * finePart);
  // A value beyond the fine limit is never drawn inside the fine part.
  double const offset = Move(value, limit, length);
  return std::copysign(std::max(std::abs(offset), length / 2 * finePart), offset);
}

}  // namespace Kavrel::Orvo
