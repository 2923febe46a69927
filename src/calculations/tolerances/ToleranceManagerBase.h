#pragma once

#include <algorithm>
#include <memory>

#include "calculations/tolerances/OffsetAngleTolerance.h"
#include "foundation/NotifyPropertyChangedBase.h"

namespace Kavrel::Orvo {

// Grades the results of one measured object: its criterion, such as the speed, selects a row of the current table.
// A table has Name, ByCriterion(criterion) -> row, ByName(name) -> pointer to a row or null, and ==.
template <class CriterionType, class Table>
class ToleranceManagerBase : public NotifyPropertyChangedBase {
 public:
  using TablePointer = std::shared_ptr<Table const>;

  // The basis of grading has changed. A change of the criterion only raises "Criterion".
  Event<> TolerancesChanged;

  bool Enabled() const { return m_Enabled; }
  void SetEnabled(bool value) {
    if (m_Enabled == value) return;
    m_Enabled = value;
    TolerancesChanged();
    NotifyPropertyChanged("Enabled");
  }

  TablePointer const& CurrentTable() const { return m_CurrentTable; }
  // Does nothing when it is the current table already, even if a NaN makes that table unequal to itself.
  void SetCurrentTable(TablePointer table) {
    if (m_CurrentTable == table || (m_CurrentTable && table && *m_CurrentTable == *table)) return;
    m_CurrentTable = std::move(table);
    NotifyPropertyChanged("CurrentTable");
    TolerancesChanged();
  }
  // The tables that the user may choose from now.
  virtual std::vector<TablePointer> FilteredTables() const = 0;
  // Ignores letter case. False when no such table is offered.
  bool TrySetTableByName(QString const& name) {
    auto const tables = FilteredTables();
    auto const found = std::ranges::find_if(
        tables, [&](auto const& table) { return table->Name.compare(name, Qt::CaseInsensitive) == 0; });
    if (found == tables.end()) return false;
    SetCurrentTable(*found);
    return true;
  }

  CriterionType Criterion() const { return m_Criterion; }
  // Ignores a value that the manager does not accept.
  void SetCriterion(CriterionType value) {
    if (!CriterionFilter(value)) return;
    m_Criterion = value;
    NotifyPropertyChanged("Criterion");
  }

  // The current row; null without a table. It lives as long as the table.
  OffsetAngleTolerance const* Tolerance() const {
    return m_CurrentTable ? &m_CurrentTable->ByCriterion(m_Criterion) : nullptr;
  }
  OffsetAngleTolerance const* GetToleranceByName(QString const& name) const {
    return m_CurrentTable ? m_CurrentTable->ByName(name) : nullptr;
  }
  ToleranceVector const* Offset() const { return Tolerance() ? &Tolerance()->Offset : nullptr; }
  ToleranceVector const* Angle() const { return Tolerance() ? &Tolerance()->Angle : nullptr; }
  int OffsetGrade(double value) const { return ToleranceGrade(&OffsetAngleTolerance::Offset, value); }
  int AngleGrade(double value) const { return ToleranceGrade(&OffsetAngleTolerance::Angle, value); }

 protected:
  bool HasProperty(QLatin1StringView name) const override {
    return QStringList{"Enabled", "CurrentTable", "FilteredTables", "Criterion", "CouplingType", "RPM", "Level"}
        .contains(name);
  }
  virtual bool CriterionFilter(CriterionType) const { return true; }

 private:
  int ToleranceGrade(ToleranceVector OffsetAngleTolerance::*quantity, double value) const {
    auto const* const row = m_Enabled ? Tolerance() : nullptr;
    return row ? (row->*quantity).Grade(value) : ToleranceVector::NoTolerance;
  }

  bool m_Enabled = false;
  TablePointer m_CurrentTable;
  CriterionType m_Criterion{};
};

}  // namespace Kavrel::Orvo
