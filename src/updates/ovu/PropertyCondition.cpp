#include "updates/ovu/PropertyCondition.h"

#include <QCollator>

#include "foundation/Log.h"
#include "platform/EnumName.h"
#include "platform/xml/XmlElement.h"
#include "updates/PackageVersion.h"
#include "updates/ovu/UpdateInfo.h"

namespace Kavrel::Orvo {
namespace {

QString RequiredAttribute(XmlElement const& element, QString const& name) {
  if (QString const* const text = element.Attribute(name)) return *text;
  throw UpdateError("Tag must have '" + name + "' attribute");
}

// By name or by number.
template <class E>
void ReadChoice(XmlElement const& element, QString const& name, E& choice) {
  QString const* const text = element.Attribute(name);
  if (!text) return;
  auto const value = ToEnum<E>(*text);
  if (!value || !EnumFromName<E>(EnumName(*value))) throw UpdateError("Unknown '" + name + "' attribute");
  choice = *value;
}

qint64 WholeNumber(QString const& text) {
  bool isNumber = false;
  int const number = text.toInt(&isNumber);
  if (!isNumber) throw UpdateError("Not a whole number");
  return number;
}

}  // namespace

PropertyCondition::PropertyCondition(XmlElement const& element)
    : Kind(element.Name), Name(RequiredAttribute(element, "name")), Value(RequiredAttribute(element, "value")) {
  if (Name.isEmpty()) throw UpdateError("'name' cannot be null or empty");
  ReadChoice(element, "op", Op);
  ReadChoice(element, "type", Type);
}

bool PropertyCondition::IsFulfilledBy(QString const& actual) const {
  Log::Debug(UpdateInfo::MODULE, u"{0} {1}: {2} <{3}> {4}", Kind, EnumName(Type), Name, EnumName(Op), Value);
  return Compare(actual);
}

bool PropertyCondition::Compare(QString const& actual) const {
  qint64 const order = Type == CompareType::numeric ? WholeNumber(actual) - WholeNumber(Value)
                       : Type == CompareType::version
                           ? QVersionNumber::compare(DottedVersion(actual), DottedVersion(Value))
                           : QCollator(QLocale(QLocale::English)).compare(actual, Value);
  switch (Op) {
    case CompareOperator::eq:
      return order == 0;
    case CompareOperator::neq:
      return order != 0;
    case CompareOperator::gt:
      return order > 0;
    case CompareOperator::gte:
      return order >= 0;
    case CompareOperator::lt:
      return order < 0;
    case CompareOperator::lte:
      return order <= 0;
    case CompareOperator::sub:
      return Type == CompareType::text && Value.contains(actual);
    case CompareOperator::sup:
      return Type == CompareType::text && actual.contains(Value);
  }
  return false;
}

}  // namespace Kavrel::Orvo
