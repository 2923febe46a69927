#pragma once

#include "calculations/tolerances/PulvoToleranceTable.h"
#include "calculations/tolerances/ToleranceManagerBase.h"

namespace Kavrel::Orvo {

// The tolerances of one belt measurement. The criterion is the level. No table is current before one is chosen.
class PulvoToleranceManager : public ToleranceManagerBase<int, PulvoToleranceTable> {
 public:
  PulvoToleranceManager() { AddTable(PulvoToleranceTable::DefaultMetric()); }

  void AddTable(TablePointer table);
  // A table with a single limit for all levels.
  TablePointer AddCustomTolerance(double angle);
  std::vector<TablePointer> FilteredTables() const override { return m_FilteredTables; }

  int Level() const { return Criterion(); }
  // Raises "Level" even when the value is ignored because it is below 0.
  void SetLevel(int value);
  bool Validate() const { return Level() >= 0; }

 protected:
  bool CriterionFilter(int value) const override { return value >= 0; }

 private:
  std::vector<TablePointer> m_FilteredTables;
};

}  // namespace Kavrel::Orvo
