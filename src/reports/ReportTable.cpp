#include "reports/ReportTable.h"

#include <stdexcept>

#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo {

void ReportTableRow::SetColumnValue(int column, Value value) {
  if (column < 0 || column >= MaxColumns) throw std::out_of_range("Column index larger than number of columns!");
  if (column >= std::ssize(m_Columns)) m_Columns.resize(column + 1);
  m_Columns[column] = std::move(value);
}

CellValue ReportTableRow::GetValue(int column, UnitAndResolutionHandler const& units,
                                   std::optional<UnitAttribute> unit) const {
  if (column >= std::ssize(m_Columns)) return {};
  Value const& value = m_Columns[column];
  if (auto const* text = std::get_if<QString>(&value)) return *text;
  if (auto const* number = std::get_if<int>(&value)) return ToCellValue(*number);
  if (auto const* number = std::get_if<double>(&value))
    return unit ? FormatNumericValue(*number, *unit, units) : Format(u"{0}", *number);
  return {};
}

ReportTable ToTable(ReportTableList const& rows, UnitAndResolutionHandler const& units,
                    std::optional<UnitAttribute> unit) {
  ReportTable table;
  for (int column = 0; column < ReportTableRow::VisibleColumns; ++column)
    table.Columns.push_back(Format(u"Column{0}", column + 1));
  for (ReportTableRow const& row : rows) {
    auto& values = table.Rows.emplace_back();
    for (int column = 0; column < ReportTableRow::VisibleColumns; ++column)
      values.push_back(row.GetValue(column, units, unit));
  }
  if (rows.empty()) table.Rows.emplace_back(ReportTableRow::VisibleColumns);
  return table;
}

}  // namespace Kavrel::Orvo
