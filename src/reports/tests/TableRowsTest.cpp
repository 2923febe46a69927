#include <gtest/gtest.h>

#include "reports/tables/TrainRows.h"
#include "reports/tables/ValuesStatisticResultRow.h"

namespace Kavrel::Orvo {
namespace {

// The named columns of a row, as a template gets them.
template <class T>
std::string ColumnTexts(T const& row, QStringList names) {
  ReportTable const table = ToTable(std::vector{row});
  for (QString& name : names) name = CellText(table.Rows.at(0).at(table.Columns.indexOf(name)));
  return names.join('|').toStdString();
}

TEST(ValuesStatisticResultRow, LeavesOutMissingValues) {
  UnitAndResolutionHandler units;
  units.SetDefaultResolution(PredefinedResolutions::High);
  ValuesStatisticResultRow row(0, UnitType::M, {}, {}, "A", units);
  for (double const value : {double(NAN), 1.0, 3.0}) row.Add(0, value);
  row.Add(1, 2);
  for (double const value : {NAN, NAN}) row.Add(2, value);
  EXPECT_EQ(ColumnTexts(row, {"Min_Col1", "Max_Col1", "Average_Col1", "StdDev_Col1"}), "1.00|3.00|2.00|1.41");
  EXPECT_EQ(ColumnTexts(row, {"Min_Col2", "Max_Col2", "Average_Col2", "StdDev_Col2"}), "|||0.00");
  EXPECT_EQ(ColumnTexts(row, {"Min_Col3", "Max_Col3", "Average_Col3", "StdDev_Col3"}), "|||");
  EXPECT_EQ(ColumnTexts(row, {"NumberOfPoints", "NumberOfColumns"}), "3|1");
  row.SetHeader(2, "Z");
  EXPECT_EQ(row.NumberOfColumns(), 3);
}

TEST(TrainRows, NameMachinesAndFeet) {
  UnitAndResolutionHandler const units;
  EXPECT_EQ(ColumnTexts(MachineComponent(units, 26, "Pump", false, {}), {"Name", "SoftfootFourth"}), "AA|---");
  MachineComponent const machine(units, 0, "Pump", true, {{0.1, 0.2, 0.3, 0.4}});
  EXPECT_EQ(ColumnTexts(machine, {"Name", "SoftfootFirst", "SoftfootThird"}), "A|0.1|0.3");
  EXPECT_THROW(MachineComponent(units, 0, {}, true, {{0.1, 0.2}}), std::invalid_argument);
  EXPECT_EQ(ColumnTexts(FootTableRow{.FootIndex = 1, .Label = "B"}, {"FootLabel"}), "BF2");
}

}  // namespace
}  // namespace Kavrel::Orvo
