#include "reports/tables/TrainRows.h"

#include <cmath>

#include "foundation/types/Prefix.h"

namespace Kavrel::Orvo {

std::vector<ReportColumn<FootTableRow>> FootTableRow::Columns() {
  using Self = FootTableRow;
  return {{"MachineIndex", &Self::MachineIndex},
          {"FootIndex", &Self::FootIndex},
          {"IsLocked", &Self::IsLocked},
          {"MachineName", &Self::MachineName},
          {"VerticalResult", &Self::VerticalResult},
          {"HorizontalResult", &Self::HorizontalResult},
          {"Label", &Self::Label},
          {"FootLabel", &Self::FootLabel}};
}

std::vector<ReportColumn<ThermalTableRow>> ThermalTableRow::Columns() {
  using Self = ThermalTableRow;
  return {{"CouplingIndex", &Self::CouplingIndex},
          {"VerticalOffset", &Self::VerticalOffset},
          {"VerticalAngle", &Self::VerticalAngle},
          {"HorizontalOffset", &Self::HorizontalOffset},
          {"HorizontalAngle", &Self::HorizontalAngle}};
}

std::vector<ReportColumn<ToleranceTableRow>> ToleranceTableRow::Columns() {
  using Self = ToleranceTableRow;
  return {{"Coupling", &Self::Coupling}, {"Grading", &Self::Grading}, {"Level", &Self::Level}, {"RPM", &Self::RPM},
          {"Name", &Self::Name},         {"Offset", &Self::Offset},   {"Angle", &Self::Angle}};
}

std::vector<ReportColumn<TrainTableRow>> TrainTableRow::Columns() {
  using Self = TrainTableRow;
  return {{"index", &Self::index},
          {"IsAdjusted", &Self::IsAdjusted},
          {"Uncertain", &Self::Uncertain},
          {"ThermalCompensated", &Self::ThermalCompensated},
          {"VerticalResult1", &Self::VerticalResult1},
          {"VerticalResult2", &Self::VerticalResult2},
          {"HorizontalResult1", &Self::HorizontalResult1},
          {"HorizontalResult2", &Self::HorizontalResult2},
          {"VerticalResultIcon1", &Self::VerticalResultIcon1},
          {"VerticalResultIcon2", &Self::VerticalResultIcon2},
          {"HorizontalResultIcon1", &Self::HorizontalResultIcon1},
          {"HorizontalResultIcon2", &Self::HorizontalResultIcon2},
          {"VerticalGrading1", &Self::VerticalGrading1},
          {"VerticalGrading2", &Self::VerticalGrading2},
          {"HorizontalGrading1", &Self::HorizontalGrading1},
          {"HorizontalGrading2", &Self::HorizontalGrading2},
          {"Method", &Self::Method},
          {"CommonMethod", &Self::CommonMethod},
          {"NotFound", &Self::NotFound},
          {"IsMeasuredAgain", &Self::IsMeasuredAgain},
          {"IsOutdated", &Self::IsOutdated},
          {"IsBeforeSoftfoot", &Self::IsBeforeSoftfoot}};
}

MachineComponent::MachineComponent(UnitAndResolutionHandler const& units, int machineIndex, QString label,
                                   bool hasSoftfoot, std::optional<std::vector<double>> const& softfoot)
    : MachineIndex(machineIndex), Label(std::move(label)), HasSoftfoot(hasSoftfoot) {
  if (machineIndex < 0) throw std::invalid_argument("machineIndex must be greater than 0");
  if (softfoot && softfoot->size() < 4) throw std::invalid_argument("softfoot must contain 4 result values.");
  for (int foot = 0; foot < 4; ++foot)
    m_Softfoot << units.ViewString(softfoot ? (*softfoot)[foot] : NAN, Quantity::Length, Classification::Small);
}

QString MachineComponent::Name() const { return Prefix::IndexToPrefix(MachineIndex); }

QString MachineComponent::Softfoot(int index) const {
  if (index < 0 || index >= m_Softfoot.size()) throw std::out_of_range("Index must be 0..4 (exclusive)");
  return m_Softfoot[index];
}

std::vector<ReportColumn<MachineComponent>> MachineComponent::Columns() {
  using Self = MachineComponent;
  auto const foot = [](int index) { return [index](Self const& row) { return row.Softfoot(index); }; };
  return {{"MachineIndex", &Self::MachineIndex},
          {"Label", &Self::Label},
          {"SoftfootImageTag", &Self::SoftfootImageTag},
          {"MachineImageTag", &Self::MachineImageTag},
          {"SoftfootFirst", foot(0)},
          {"SoftfootSecond", foot(1)},
          {"SoftfootThird", foot(2)},
          {"SoftfootFourth", foot(3)},
          {"Name", &Self::Name},
          {"HasSoftfoot", &Self::HasSoftfoot},
          {"SoftfootTime", &Self::SoftfootTime}};
}

}  // namespace Kavrel::Orvo
