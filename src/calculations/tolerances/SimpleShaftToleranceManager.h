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
  // Notifies "RPM" even where 0 and less are ignored.
  void SetRPM(double value);
  TrainItemType CouplingType() const { return m_CouplingType; }
  // The current table stays until another one is chosen.
  void SetCouplingType(TrainItemType value);

  std::vector<TablePointer> FilteredTables() const override;
  // Of all coupling types.
  QStringList ToleranceTableNames() const;
  // The current table has a single row, or the speed is known.
  bool Validate() const;

  // Makes a table for the manager's coupling type, chooses it and stores it. A name that is offered already, in any
  // case, changes nothing. Throws std::invalid_argument for a missing name and for rows that no table takes.
  void AddToleranceTable(QString const& name, std::vector<OffsetAngleTolerance> const& rows, UnitSystem unitSystem,
                         bool isStandardTable = false, QStringList const& gradeKeys = {});
  // False when the coupling type has no such table.
  bool DeleteToleranceTable(QString const& name);
  // Adds the stored tables that it does not have yet, such as those that were made for another coupling.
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
