// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include <QString>

namespace Kavrel::Orvo {

struct XmlElement;

enum class CompareOperator { eq, neq, gt, gte, lt, lte, sub, sup };
enum class CompareType { numeric, text, version };

// A condition of an older update file that compares a named value of the display unit with an expected one.
struct PropertyCondition {
  // Throws UpdateError.
  explicit PropertyCondition(XmlElement const& element);

  // Throws UpdateError when one of the values is not of the type. The actual value is never logged: the update file
  // can name any file to read it from, and logs are sent by e-mail.
  bool IsFulfilledBy(QString const& actual) const;

  QString Kind;  // the name of the element
  QString Name;
  QString Value;
  CompareOperator Op = CompareOperator::eq;
  CompareType Type = CompareType::text;

 private:
  bool Compare(QString const& actual) const;
};

}  // namespace Kavrel::Orvo
