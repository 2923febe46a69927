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

  // With the table that came with the measurement, also when the user has none like it, or another one of its name.
  std::vector<TablePointer> FilteredTables() const override;
  // Of all coupling types.
  QStringList ToleranceTableNames() const;
  // It has a single row, or the speed is known.
  bool CanGradeBy(TablePointer const& table) const;
  bool Validate() const { return CanGradeBy(CurrentTable()); }

  // Chooses the table that is stored in a measurement. Only a built-in table of that name takes its place. The user's
  // tables stay as they are. Throws std::invalid_argument for an empty name and for invalid rows.
  void UseMeasurementTable(ShaftTolerancesSO stored);
  // Stores a table among the user's and offers it, but does not choose it. Its name must be new.
  void Add(TablePointer const& table);
  // Creates a table for the manager's coupling type, chooses it and stores it. Does nothing when the user has a table
  // of that name for this coupling type, regardless of letter case. Throws std::invalid_argument for an empty name and
  // for invalid rows.
  void AddToleranceTable(QString const& name, std::vector<OffsetAngleTolerance> const& rows, UnitSystem unitSystem,
                         bool isStandardTable = false, QStringList const& gradeKeys = {});
  // Deletes one of the user's tables. If it was the current one, the first table takes its place. False when the
  // coupling type has no such table.
  bool DeleteToleranceTable(QString const& name);
  // Reads the user's tables again: those of the other couplings' managers may have changed.
  void LoadUserTables();
  // One that DeleteToleranceTable deletes.
  bool IsUserTable(TablePointer const& table) const;

 protected:
  bool CriterionFilter(double value) const override { return std::isnan(value) || value > 0; }

 private:
  std::vector<TablePointer> TablesOfType() const;
  void ReplaceStored(QString const& name, TrainItemType couplingType, ShaftCouplingToleranceTable const* table);

  IShaftToleranceStore& m_Store;
  TrainItemType m_CouplingType = TrainItemType::NoMachine;
  std::vector<TablePointer> m_AllTables;  // the built-in ones, then the user's
  TablePointer m_MeasurementTable;        // null when it is one of those
};

}  // namespace Kavrel::Orvo
