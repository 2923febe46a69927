#pragma once

#include <vector>

#include "reports/engine/CellValue.h"

namespace Kavrel::Orvo {

// Gives the values of the names in an expression. Each function throws ReportError for an unknown name.
class ExpressionNames {
 public:
  virtual ~ExpressionNames() = default;
  virtual CellValue Value(QString const& name) const = 0;
  virtual CellValue Column(QString const& table, QString const& column) const = 0;
  virtual CellValue Call(QString const& function, std::vector<CellValue> const& arguments) const = 0;
};

// Office programs turn quotes into typographic ones while their users type.
QString WithPlainQuotes(QStringView text);

// An expression of a template, parsed once and evaluated for each use. The operators, the weakest first:
//   or · and · not · = <> < > <= >= · & (joins texts)
// The operands: "text" 'text' 12 Name Table.Column Function(…, …) (…)
// Names are letters, digits, "_" and "-". An empty expression is the value with the empty name. Beside a number, a text
// that is a number counts as one.
class Expression {
 public:
  Expression() = default;
  explicit Expression(QStringView text);  // throws ReportError

  CellValue Evaluate(ExpressionNames const& names) const;
  // An empty value is false. Throws ReportError for a text.
  bool IsTrue(ExpressionNames const& names) const;

  // For `fill Format(…)`: the name that is called and its arguments.
  QString const& Name() const { return m_Text; }
  std::vector<CellValue> Arguments(ExpressionNames const& names) const;
  bool IsCall() const { return m_Kind == Kind::Name || m_Kind == Kind::Call; }

 private:
  friend class ExpressionParser;
  enum class Kind { Constant, Name, Column, Call, Join, Compare, Not, And, Or };

  Expression(Kind kind, QString text, std::vector<Expression> parts = {})
      : m_Kind(kind), m_Text(std::move(text)), m_Parts(std::move(parts)) {}
  bool Compare(CellValue const& left, CellValue const& right) const;

  Kind m_Kind = Kind::Constant;
  CellValue m_Value;
  QString m_Text, m_Column;  // a name, or an operator
  std::vector<Expression> m_Parts;
};

}  // namespace Kavrel::Orvo
