/*
 * Holds the selectable belt tolerance tables and announces changes to the list and the level.
 */
#include "calculations/tolerances/PulvoToleranceManager.h"

namespace Kavrel::Orvo {

void PulvoToleranceManager::AddTable(TablePointer table) {
  m_FilteredTables.push_back(std::move(table));
  NotifyPropertyChanged("FilteredTables");
}

PulvoToleranceManager::TablePointer PulvoToleranceManager::AddCustomTolerance(double angle) {
  auto const table = std::make_shared<PulvoToleranceTable>(Format(u"custom_{0}", angle), UnitSystem::Metric);
  // Level 0 is enough: the lookup uses the highest existing row for levels without their own.
  table->Add(0, PulvoToleranceTable::Row("custom_row", angle));
  AddTable(table);
  return table;
}

void PulvoToleranceManager::SetLevel(int value) {
  SetCriterion(value);
  NotifyPropertyChanged("Level");
}

}  // namespace Kavrel::Orvo
