#include "calculations/tolerances/SimpleShaftToleranceManager.h"

#include <stdexcept>

#include "calculations/tolerances/ShaftDefaultToleranceTables.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo {

namespace {

bool IsSameName(QString const& a, QString const& b) { return a.compare(b, Qt::CaseInsensitive) == 0; }

}  // namespace

SimpleShaftToleranceManager::SimpleShaftToleranceManager(IShaftToleranceStore& store)
    : m_Store(store), m_AllTables(ShaftDefaultToleranceTables::All()) {
  LoadUserTables();
  SetCurrentTable(m_AllTables.front());
}

void SimpleShaftToleranceManager::LoadUserTables() {
  for (ShaftTolerancesSO const& stored : m_Store.Load()) {
    // The name of a built-in table of the first versions, which stored those too.
    if (IsSameName(stored.TableName, "short_flex_standard")) continue;
    bool const isKnown = std::ranges::any_of(m_AllTables, [&stored](TablePointer const& table) {
      return table->Name == stored.TableName && table->CouplingType == stored.CouplingType;
    });
    if (isKnown) continue;
    try {
      m_AllTables.push_back(stored.ToModel());
    } catch (std::invalid_argument const& error) {
      Log::Exception("SimpleShaftToleranceManager", error);
    }
  }
}

void SimpleShaftToleranceManager::SetRPM(double value) {
  SetCriterion(value);
  NotifyPropertyChanged("RPM");
}

void SimpleShaftToleranceManager::SetCouplingType(TrainItemType value) {
  if (SetField(m_CouplingType, value, "CouplingType")) NotifyPropertyChanged("FilteredTables");
}

std::vector<SimpleShaftToleranceManager::TablePointer> SimpleShaftToleranceManager::FilteredTables() const {
  std::vector<TablePointer> tables;
  std::ranges::copy_if(m_AllTables, std::back_inserter(tables),
                       [this](TablePointer const& table) { return table->CouplingType == m_CouplingType; });
  return tables;
}

QStringList SimpleShaftToleranceManager::ToleranceTableNames() const {
  QStringList names;
  for (TablePointer const& table : m_AllTables) names << table->Name;
  return names;
}

bool SimpleShaftToleranceManager::Validate() const {
  return (CurrentTable() && CurrentTable()->ToleranceList().size() == 1) || Criterion() > 0;
}

void SimpleShaftToleranceManager::AddToleranceTable(QString const& name, std::vector<OffsetAngleTolerance> const& rows,
                                                    UnitSystem unitSystem, bool isStandardTable,
                                                    QStringList const& gradeKeys) {
  if (name.isEmpty()) throw std::invalid_argument("toleranceTableName");
  auto const offered = FilteredTables();
  if (std::ranges::any_of(offered, [&name](auto const& table) { return IsSameName(table->Name, name); })) return;

  auto const table =
      std::make_shared<ShaftCouplingToleranceTable>(name, unitSystem, m_CouplingType, isStandardTable, gradeKeys);
  for (OffsetAngleTolerance const& row : rows) table->Add(row);
  m_AllTables.push_back(table);
  ReplaceStored(name, table.get());
  SetCurrentTable(table);
}

bool SimpleShaftToleranceManager::DeleteToleranceTable(QString const& name) {
  auto const removed = std::erase_if(m_AllTables, [&](TablePointer const& table) {
    return IsSameName(table->Name, name) && table->CouplingType == m_CouplingType;
  });
  ReplaceStored(name, nullptr);
  SetCurrentTable(m_AllTables.empty() ? nullptr : m_AllTables.front());
  TolerancesChanged();
  return removed > 0;
}

void SimpleShaftToleranceManager::ReplaceStored(QString const& name, ShaftCouplingToleranceTable const* table) {
  // The managers of other couplings write too: apply only this one change to what is stored now.
  auto stored = m_Store.Load();
  std::erase_if(stored, [&](ShaftTolerancesSO const& old) {
    return IsSameName(old.TableName, name) && old.CouplingType == m_CouplingType;
  });
  if (table) stored.emplace_back(table, false);
  m_Store.Save(stored);
}

}  // namespace Kavrel::Orvo
