#pragma once

#include "reports/ReportTable.h"

// The table rows of machine train reports. Texts are already in the user's units.
namespace Kavrel::Orvo {

// One foot of a machine.
struct FootTableRow {
  int MachineIndex = 0, FootIndex = 0;
  bool IsLocked = false;
  QString MachineName{}, VerticalResult{}, HorizontalResult{}, Label{};

  // "AF1" for the foot with index 0 of machine A.
  QString FootLabel() const { return Label + 'F' + QString::number(FootIndex + 1); }
  static std::vector<ReportColumn<FootTableRow>> Columns();
};

// The thermal compensation of one coupling.
struct ThermalTableRow {
  int CouplingIndex = 0;
  QString VerticalOffset{}, VerticalAngle{}, HorizontalOffset{}, HorizontalAngle{};

  static std::vector<ReportColumn<ThermalTableRow>> Columns();
};

// One grade of a coupling's tolerance.
struct ToleranceTableRow {
  int Coupling = 0, Grading = 0;
  QString Level{}, RPM{}, Name{}, Offset{}, Angle{};

  static std::vector<ReportColumn<ToleranceTableRow>> Columns();
};

// The result of one coupling.
struct TrainTableRow {
  int index = 0;
  bool IsAdjusted = false, Uncertain = false, ThermalCompensated = false;
  QString VerticalResult1{}, VerticalResult2{}, HorizontalResult1{}, HorizontalResult2{};
  QString VerticalResultIcon1{}, VerticalResultIcon2{}, HorizontalResultIcon1{}, HorizontalResultIcon2{};
  int VerticalGrading1 = 0, VerticalGrading2 = 0, HorizontalGrading1 = 0, HorizontalGrading2 = 0;
  QString Method{}, CommonMethod{};  // of this result; of all results of the coupling, or empty if they differ
  bool NotFound = false;             // a machine had been moved before the coupling was measured
  bool IsMeasuredAgain = false;      // before any machine beside it was adjusted
  bool IsOutdated = false;           // a machine was moved since, and nothing says where to
  bool IsBeforeSoftfoot = false;     // the soft foot of a machine was measured since

  static std::vector<ReportColumn<TrainTableRow>> Columns();
};

// One machine with its soft foot values.
class MachineComponent {
 public:
  // `softfoot` holds four lengths in mm, or is null. Throws std::invalid_argument for a negative index or fewer values.
  MachineComponent(UnitAndResolutionHandler const& units, int machineIndex, QString label, bool hasSoftfoot,
                   std::optional<std::vector<double>> const& softfoot);

  int MachineIndex;
  QString Label;
  bool HasSoftfoot;
  QString SoftfootImageTag = "/h_result", MachineImageTag = "/v_result";
  QString SoftfootTime;

  // The machine's letter.
  QString Name() const;
  // Throws std::out_of_range unless the index is 0 to 3.
  QString Softfoot(int index) const;
  static std::vector<ReportColumn<MachineComponent>> Columns();

 private:
  QStringList m_Softfoot;
};

}  // namespace Kavrel::Orvo
