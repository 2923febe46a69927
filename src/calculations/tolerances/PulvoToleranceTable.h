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
  // A metric row with one limit for angles and none for offsets.
  static OffsetAngleTolerance Row(QString const& name, double angle);

  // Throws std::invalid_argument for a row that does not fit the table.
  void Add(int level, OffsetAngleTolerance tolerance);

  // A level without a row of its own uses the row of the highest level. Throws std::invalid_argument for a level below
  // 0 and for an empty table.
  OffsetAngleTolerance const& ByLevel(int level) const;
  // The same, but an empty table grades nothing.
  OffsetAngleTolerance const& ByCriterion(int level) const {
    return m_Rows.empty() ? OffsetAngleTolerance::NilTable() : ByLevel(level);
  }
};

}  // namespace Kavrel::Orvo
