#pragma once

#include <array>

#include "devices/bus/messages/PropertyValue.h"
#include "reports/ReportTable.h"

namespace Kavrel::Orvo {

// The statistics of one slot of the values program, in up to three columns. Columns count from 0 here and from 1 in
// templates ("Min_Col1"). NaN values are left out; a statistic that cannot be calculated is an empty text.
class ValuesStatisticResultRow {
 public:
  ValuesStatisticResultRow(int index, UnitType unitType, QString deviceType, QString serialNumber, QString slotName,
                           UnitAndResolutionHandler const& units);

  int Index;
  QString Label, SerialNumber, DeviceType;
  bool IsLevel, IsLaser;
  QString ElapsedCalibrationTimeX, ElapsedCalibrationTimeY, ElapsedCalibrationTimeZ;

  // In system units.
  void Add(int column, double value);
  void Reserve(int column, std::size_t count) { m_Columns.at(column).Numbers.reserve(count); }
  void SetHeader(int column, QString header) { m_Columns.at(column).Header = std::move(header); }
  UnitAttribute UnitOf(int column) const;

  QString Header(int column) const { return m_Columns.at(column).Header; }
  QString Min(int column) const;
  QString Max(int column) const;
  QString Average(int column) const;
  QString StdDev(int column) const;
  int NumberOfColumns() const { return !Header(2).isEmpty() ? 3 : !Header(1).isEmpty() ? 2 : 1; }
  int NumberOfPoints() const { return m_Columns[0].Count; }

  static std::vector<ReportColumn<ValuesStatisticResultRow>> Columns();

 private:
  struct Column {
    QString Header;
    int Count = 0;  // NaN values included
    std::vector<double> Numbers;

    bool HasRange() const { return Count >= 2 && !Numbers.empty(); }
  };
  QString Text(int column, double value) const;

  UnitAndResolutionHandler const* m_Units;
  std::array<Column, 3> m_Columns;
};

}  // namespace Kavrel::Orvo
