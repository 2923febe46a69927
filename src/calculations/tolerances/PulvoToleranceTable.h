#pragma once

#include <memory>

#include "calculations/tolerances/ToleranceTable.h"

namespace Kavrel::Orvo {

// The limits for the angles between two pulleys, by level.
class PulvoToleranceTable : public ToleranceTable<int> {
 public:
  using ToleranceTable::ToleranceTable;

  static inline QString const PulvoStandardName = QStringLiteral("Kavrel");
  // The built-in table.
  static std::shared_ptr<PulvoToleranceTable const> const& DefaultMetric();
  // A metric row that judges angles only, by one limit.
  static OffsetAngleTolerance Row(QString const& name, double angle);

  // Throws std::invalid_argument for a row that contradicts the table.
  void Add(int level, OffsetAngleTolerance tolerance);

  // A level without a row has that of the highest. Throws std::invalid_argument below 0 and for an empty table.
  OffsetAngleTolerance const& ByLevel(int level) const;
  // The same for grading, where a table that came without rows judges nothing.
  OffsetAngleTolerance const& ByCriterion(int level) const {
    return m_Rows.empty() ? OffsetAngleTolerance::NilTable() : ByLevel(level);
  }
};

}  // namespace Kavrel::Orvo
