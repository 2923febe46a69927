#include "reports/tables/ValuesStatisticResultRow.h"

#include <algorithm>
#include <cmath>

#include "calculations/numerics/Statistics.h"

namespace Kavrel::Orvo {

ValuesStatisticResultRow::ValuesStatisticResultRow(int index, UnitType unitType, QString deviceType,
                                                   QString serialNumber, QString slotName,
                                                   UnitAndResolutionHandler const& units)
    : Index(index),
      Label(std::move(slotName)),
      SerialNumber(std::move(serialNumber)),
      DeviceType(std::move(deviceType)),
      IsLevel(unitType == UnitType::Level),
      IsLaser(unitType == UnitType::Laser),
      m_Units(&units) {}

void ValuesStatisticResultRow::Add(int column, double value) {
  Column& values = m_Columns.at(column);
  ++values.Count;
  if (!std::isnan(value)) values.Numbers.push_back(value);
}

UnitAttribute ValuesStatisticResultRow::UnitOf(int column) const {
  if (IsLaser || (IsLevel && column == 0)) return {Quantity::Angle, Classification::Precision};
  if (IsLevel) return {Quantity::Angle, Classification::Degree1D};
  return {Quantity::Length, Classification::Small};
}

QString ValuesStatisticResultRow::Text(int column, double value) const {
  return std::isnan(value) ? QString() : FormatNumericValue(value, UnitOf(column), *m_Units);
}

QString ValuesStatisticResultRow::Min(int column) const {
  Column const& values = m_Columns.at(column);
  return Text(column, values.HasRange() ? std::ranges::min(values.Numbers) : NAN);
}

QString ValuesStatisticResultRow::Max(int column) const {
  Column const& values = m_Columns.at(column);
  return Text(column, values.HasRange() ? std::ranges::max(values.Numbers) : NAN);
}

QString ValuesStatisticResultRow::Average(int column) const {
  Column const& values = m_Columns.at(column);
  return Text(column, values.HasRange() ? Statistics::Average(values.Numbers) : NAN);
}

QString ValuesStatisticResultRow::StdDev(int column) const {
  Column const& values = m_Columns.at(column);
  return Text(column, values.Numbers.empty() ? NAN : Statistics::StandardDeviation(values.Numbers));
}

std::vector<ReportColumn<ValuesStatisticResultRow>> ValuesStatisticResultRow::Columns() {
  using Self = ValuesStatisticResultRow;
  auto const of = [](QString (Self::*statistic)(int) const, int column) {
    return [statistic, column](Self const& row) { return (row.*statistic)(column); };
  };
  // clang-format off
  return {{"Index", &Self::Index}, {"Label", &Self::Label}, {"SerialNumber", &Self::SerialNumber},
          {"DeviceType", &Self::DeviceType}, {"IsLevel", &Self::IsLevel}, {"IsLaser", &Self::IsLaser},
          {"NumberOfColumns", &Self::NumberOfColumns}, {"NumberOfPoints", &Self::NumberOfPoints},
          {"Min_Col1", of(&Self::Min, 0)}, {"Min_Col2", of(&Self::Min, 1)}, {"Min_Col3", of(&Self::Min, 2)},
          {"Max_Col1", of(&Self::Max, 0)}, {"Max_Col2", of(&Self::Max, 1)}, {"Max_Col3", of(&Self::Max, 2)},
          {"Average_Col1", of(&Self::Average, 0)}, {"Average_Col2", of(&Self::Average, 1)},
          {"Average_Col3", of(&Self::Average, 2)},
          {"StdDev_Col1", of(&Self::StdDev, 0)}, {"StdDev_Col2", of(&Self::StdDev, 1)},
          {"StdDev_Col3", of(&Self::StdDev, 2)},
          {"Header_Col1", of(&Self::Header, 0)}, {"Header_Col2", of(&Self::Header, 1)},
          {"Header_Col3", of(&Self::Header, 2)},
          {"ElapsedCalibrationTimeX", &Self::ElapsedCalibrationTimeX},
          {"ElapsedCalibrationTimeY", &Self::ElapsedCalibrationTimeY},
          {"ElapsedCalibrationTimeZ", &Self::ElapsedCalibrationTimeZ}};
  // clang-format on
}

}  // namespace Kavrel::Orvo
