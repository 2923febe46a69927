#pragma once

#include "calculations/tolerances/ShaftCouplingToleranceTable.h"

namespace Kavrel::Orvo {

// A tolerance table as it is stored in measurement files and among the user's tables.
struct ShaftTolerancesSO {
  std::vector<OffsetAngleTolerance> Tolerances;
  QString TableName;
  Kavrel::Orvo::UnitSystem UnitSystem = Kavrel::Orvo::UnitSystem::Metric;
  bool Enabled = false;  // the coupling that it is stored with is graded
  TrainItemType CouplingType = TrainItemType::NoMachine;
  bool IsStandardTable = false;
  QStringList ToleranceGradingLanguageKeys;

  ShaftTolerancesSO() = default;
  ShaftTolerancesSO(ShaftCouplingToleranceTable const* table, bool enabled);

  // Throws std::invalid_argument for rows that do not fit together or have unusable limits.
  std::shared_ptr<ShaftCouplingToleranceTable const> ToModel() const;
};

void DescribeXml(XmlTable<ShaftTolerancesSO>& xml);

// Stores the user's own tables.
class IShaftToleranceStore {
 public:
  virtual ~IShaftToleranceStore() = default;
  virtual std::vector<ShaftTolerancesSO> Load() = 0;
  virtual void Save(std::vector<ShaftTolerancesSO> const& tables) = 0;
};

}  // namespace Kavrel::Orvo
