/*
 * Keeps the list of tables that a coupling can be graded by and decides which one is current. The
 * list starts with the built-in tables, followed by those read from the store; a table that came
 * with a measurement and matches none of them is held apart and offered in addition. Changes go to
 * the list and, through ReplaceStored, to the store that several managers share. The coupling type
 * must be set before tables are added, deleted or taken from a measurement, because it decides
 * which ones are meant.
 */
#include "calculations/tolerances/SimpleShaftToleranceManager.h"

#include <stdexcept>

#include "calculations/tolerances/ShaftDefaultToleranceTables.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo {

namespace {

using TablePointer = SimpleShaftToleranceManager::TablePointer;

bool IsSameName(QString const& a, QString const& b) { return a.compare(b, Qt::CaseInsensitive) == 0; }

// Unlike ==, which finds no table with a NaN equal to another: the user's tables have no limits for some quantities.
bool HasSameLimits(ShaftCouplingToleranceTable const& a, ShaftCouplingToleranceTable const& b) {
  auto const areSame = [](ToleranceVector const& left, ToleranceVector const& right) {
    return std::ranges::equal(left.Limits, right.Limits, IsSameValue<double>);
  };
  return std::ranges::equal(a.ToleranceList(), b.ToleranceList(), [&](auto const& left, auto const& right) {
    return IsSameValue(left.first, right.first) && areSame(left.second.Offset, right.second.Offset) &&
           areSame(left.second.Angle, right.second.Angle);
  });
}

// The table of the list that is the same as the given one; null when there is none.
TablePointer FindSame(std::vector<TablePointer> const& tables, ShaftCouplingToleranceTable const& table) {
  auto const found = std::ranges::find_if(tables, [&table](TablePointer const& known) {
    return known->CouplingType == table.CouplingType && IsSameName(known->Name, table.Name) &&
           HasSameLimits(*known, table);
  });
  return found != tables.end() ? *found : nullptr;
}

}  // namespace

SimpleShaftToleranceManager::SimpleShaftToleranceManager(IShaftToleranceStore& store)
    : m_Store(store), m_AllTables(ShaftDefaultToleranceTables::All()) {
  // No table is current yet, so loading cannot mistake one for a deleted table. The default is
  // chosen afterwards.
  LoadUserTables();
  SetCurrentTable(m_AllTables.front());
}

void SimpleShaftToleranceManager::LoadUserTables() {
  // The old list is kept so that an unchanged table can go on using its old object. IsUserTable
  // compares pointers and would not recognize a fresh copy.
  auto const before = std::exchange(m_AllTables, ShaftDefaultToleranceTables::All());
  for (ShaftTolerancesSO const& stored : m_Store.Load()) {
    // The name of a built-in table of the first versions, which stored those too.
    if (IsSameName(stored.TableName, "short_flex_standard")) continue;
    // The first table with this exact name and type wins, so a stored copy of a built-in table
    // does not get in beside it.
    bool const isKnown = std::ranges::any_of(m_AllTables, [&stored](TablePointer const& table) {
      return table->Name == stored.TableName && table->CouplingType == stored.CouplingType;
    });
    if (isKnown) continue;
    try {
      TablePointer const table = stored.ToModel(), known = FindSame(before, *table);
      m_AllTables.push_back(known ? known : table);
    } catch (std::invalid_argument const& error) {
      // Only the invalid table is left out; the loop goes on with the next one.
      Log::Exception("SimpleShaftToleranceManager", error);
    }
  }
  // The table in use was deleted or changed through another coupling; this one keeps it.
  if (CurrentTable() && !FindSame(m_AllTables, *CurrentTable())) m_MeasurementTable = CurrentTable();
}

// Despite the name, the value is passed on unconverted as the criterion, in revolutions per
// second: a shaft at 1500 revolutions per minute needs 25 here.
void SimpleShaftToleranceManager::SetRPM(double value) {
  SetCriterion(value);
  NotifyPropertyChanged("RPM");
}

// A measurement table of another type is hidden by FilteredTables but not dropped, so it is
// offered again once its type returns.
void SimpleShaftToleranceManager::SetCouplingType(TrainItemType value) {
  if (SetField(m_CouplingType, value, "CouplingType")) NotifyPropertyChanged("FilteredTables");
}

std::vector<TablePointer> SimpleShaftToleranceManager::TablesOfType() const {
  std::vector<TablePointer> tables;
  std::ranges::copy_if(m_AllTables, std::back_inserter(tables),
                       [this](TablePointer const& table) { return table->CouplingType == m_CouplingType; });
  return tables;
}

std::vector<TablePointer> SimpleShaftToleranceManager::FilteredTables() const {
  auto tables = TablesOfType();
  if (m_MeasurementTable && m_MeasurementTable->CouplingType == m_CouplingType) tables.push_back(m_MeasurementTable);
  return tables;
}

bool SimpleShaftToleranceManager::IsUserTable(TablePointer const& table) const {
  // Looks for the same object, not for equal contents. A measurement table is therefore no user
  // table while it is held apart.
  return !table->IsStandardTable && std::ranges::count(m_AllTables, table) > 0;
}

QStringList SimpleShaftToleranceManager::ToleranceTableNames() const {
  QStringList names;
  for (TablePointer const& table : m_AllTables) names << table->Name;
  return names;
}

bool SimpleShaftToleranceManager::CanGradeBy(TablePointer const& table) const {
  // A NaN speed fails the comparison, and so does the initial 0.
  return (table && table->ToleranceList().size() == 1) || Criterion() > 0;
}

void SimpleShaftToleranceManager::UseMeasurementTable(ShaftTolerancesSO stored) {
  if (stored.TableName.isEmpty()) throw std::invalid_argument("toleranceTableName");
  stored.CouplingType = m_CouplingType;  // early files have none
  // Invalid rows throw here, before any member has changed, so the previous table stays in use.
  TablePointer const table = stored.ToModel();
  auto const offered = TablesOfType();
  // For a built-in table the name alone decides, even if the limits in the file differ. A user's
  // table must also have the same limits, which FindSame checks below.
  auto const builtIn = std::ranges::find_if(offered, [&table](TablePointer const& known) {
    return known->IsStandardTable && IsSameName(known->Name, table->Name);
  });
  TablePointer const known = builtIn != offered.end() ? *builtIn : FindSame(offered, *table);
  // Set before the current table, so that listeners to that change already find the table in
  // FilteredTables.
  m_MeasurementTable = known ? nullptr : table;
  SetCurrentTable(known ? known : table);
}

void SimpleShaftToleranceManager::AddToleranceTable(QString const& name, std::vector<OffsetAngleTolerance> const& rows,
                                                    UnitSystem unitSystem, bool isStandardTable,
                                                    QStringList const& gradeKeys) {
  if (name.isEmpty()) throw std::invalid_argument("toleranceTableName");
  auto const offered = TablesOfType();
  if (std::ranges::any_of(offered, [&name](auto const& table) { return IsSameName(table->Name, name); })) return;

  auto const table =
      std::make_shared<ShaftCouplingToleranceTable>(name, unitSystem, m_CouplingType, isStandardTable, gradeKeys);
  // Invalid rows throw before the list and the store are touched.
  for (OffsetAngleTolerance const& row : rows) table->Add(row);
  Add(table);
  SetCurrentTable(table);
}

void SimpleShaftToleranceManager::Add(TablePointer const& table) {
  m_AllTables.push_back(table);
  // Replaces a stored table of the same name and type, which another manager may have written
  // since this one last loaded.
  ReplaceStored(table->Name, table->CouplingType, table.get());
  NotifyPropertyChanged("FilteredTables");
}

bool SimpleShaftToleranceManager::DeleteToleranceTable(QString const& name) {
  auto const removed = std::erase_if(m_AllTables, [&](TablePointer const& table) {
    return IsSameName(table->Name, name) && table->CouplingType == m_CouplingType;
  });
  // Runs even if nothing was removed from the list, as the store may hold a table that this
  // manager has not loaded.
  ReplaceStored(name, m_CouplingType, nullptr);
  auto const rest = FilteredTables();
  // A current table that came with the measurement survives the deletion of its namesake.
  // Otherwise the first offered table follows, or the first of all if the type has none.
  if (CurrentTable() != m_MeasurementTable && CurrentTable() && !FindSame(m_AllTables, *CurrentTable()))
    SetCurrentTable(rest.empty() ? m_AllTables.front() : rest.front());
  // Raised here as well because SetCurrentTable is not reached when the current table stays.
  TolerancesChanged();
  return removed > 0;
}

void SimpleShaftToleranceManager::ReplaceStored(QString const& name, TrainItemType couplingType,
                                                ShaftCouplingToleranceTable const* table) {
  // The managers of other couplings write too: apply only this one change to what is stored now.
  auto stored = m_Store.Load();
  std::erase_if(stored, [&](ShaftTolerancesSO const& old) {
    return IsSameName(old.TableName, name) && old.CouplingType == couplingType;
  });
  // With a null table the entry is only removed. Enabled is false because the table is stored
  // without a coupling.
  if (table) stored.emplace_back(table, false);
  m_Store.Save(stored);
}

}  // namespace Kavrel::Orvo
