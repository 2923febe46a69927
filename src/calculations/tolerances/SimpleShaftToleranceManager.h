#pragma once

#include "calculations/tolerances/ShaftTolerancesSO.h"
#include "calculations/tolerances/ToleranceManagerBase.h"

namespace Kavrel::Orvo {

// The tolerances of one coupling: the built-in tables and the user's own, offered by coupling type. The criterion is
// the speed in revolutions per second; NaN for an unknown one.
class SimpleShaftToleranceManager : public ToleranceManagerBase<double, ShaftCouplingToleranceTable> {
 public:
  // Reads the user's tables. The store must outlive this object.
  explicit SimpleShaftToleranceManager(IShaftToleranceStore& store);

  double RPM() const { return Criterion(); }
  // Raises "RPM" even when the value is ignored because it is not above 0.
  void SetRPM(double value);
  TrainItemType CouplingType() const { return m_CouplingType; }
  // The current table stays until another one is chosen.
  void SetCouplingType(TrainItemType value);

  std::vector<TablePointer> FilteredTables() const override;
  // Of all coupling types.
  QStringList ToleranceTableNames() const;
  // The current table has a single row, or the speed is known.
  bool Validate() const;

  // Creates a table for the manager's coupling type, chooses it and stores it. Does nothing when this coupling type has
  // a table of that name, regardless of letter case. Throws std::invalid_argument for an empty name and for invalid
  // rows.
  void AddToleranceTable(QString const& name, std::vector<OffsetAngleTolerance> const& rows, UnitSystem unitSystem,
                         bool isStandardTable = false, QStringList const& gradeKeys = {});
  // False when the coupling type has no such table.
  bool DeleteToleranceTable(QString const& name);
  // Adds the stored tables that this manager does not have yet, such as those that were created for another coupling.
  void LoadUserTables();

 protected:
  bool CriterionFilter(double value) const override { return std::isnan(value) || value > 0; }

 private:
  void ReplaceStored(QString const& name, ShaftCouplingToleranceTable const* table);

  IShaftToleranceStore& m_Store;
  TrainItemType m_CouplingType = TrainItemType::NoMachine;
  std::vector<TablePointer> m_AllTables;
};

}  // namespace Kavrel::Orvo
