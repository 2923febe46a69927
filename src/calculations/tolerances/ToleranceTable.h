#pragma once

#include <algorithm>
#include <map>
#include <stdexcept>

#include "calculations/tolerances/OffsetAngleTolerance.h"
#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo {

// What tolerance tables share: rows by criterion, such as the speed of a shaft or the level of a belt.
template <class Criterion, class Order = std::less<>>
class ToleranceTable {
 public:
  using Rows = std::map<Criterion, OffsetAngleTolerance, Order>;

  ToleranceTable(QString name, Kavrel::Orvo::UnitSystem unitSystem) : Name(std::move(name)), UnitSystem(unitSystem) {}

  QString Name;
  Kavrel::Orvo::UnitSystem UnitSystem;

  // In order of the criterion.
  Rows const& ToleranceList() const { return m_Rows; }
  // Null without such a row.
  OffsetAngleTolerance const* ByName(QString const& name) const {
    auto const found = std::ranges::find_if(m_Rows, [&name](auto const& row) { return row.second.Name == name; });
    return found != m_Rows.end() ? &found->second : nullptr;
  }

  bool operator==(ToleranceTable const& other) const { return Name == other.Name && m_Rows == other.m_Rows; }

 protected:
  template <class... Args>
  [[noreturn]] static void Refuse(QStringView format, Args const&... arguments) {
    throw std::invalid_argument(Format(format, arguments...).toStdString());
  }

  // Throws std::invalid_argument for a row that does not fit the table.
  void AddRow(Criterion criterion, OffsetAngleTolerance row) {
    if (row.UnitSystem != UnitSystem) {
      Refuse(u"Tolerance {0} does not have the same UnitSystem as its table {1}", row.Name, Name);
    }
    if (ByName(row.Name)) Refuse(u"Attempting to add duplicate entry with name {0}", row.Name);
    m_Rows.emplace(criterion, std::move(row));
  }

  Rows m_Rows;
};

}  // namespace Kavrel::Orvo
