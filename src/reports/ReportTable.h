#pragma once

#include <functional>
#include <variant>
#include <vector>

#include "reports/ReportValues.h"

namespace Kavrel::Orvo {

// A row of plain numbers and texts. Templates see the first twelve columns.
class ReportTableRow {
 public:
  // Whole numbers count or number something; doubles are measured, in system units.
  using Value = std::variant<std::monostate, QString, int, double>;
  static constexpr int VisibleColumns = 12, MaxColumns = 100;

  ReportTableRow() = default;
  ReportTableRow(std::initializer_list<Value> columns) : m_Columns(columns) {}

  // From 0. Throws std::out_of_range from 100 on.
  void SetColumnValue(int column, Value value);
  CellValue GetValue(int column, UnitAndResolutionHandler const& units, std::optional<UnitAttribute> unit) const;

 private:
  std::vector<Value> m_Columns;
};
using ReportTableList = std::vector<ReportTableRow>;

// The columns Column1 … Column12. A list without rows gives one empty row, so that the table's frame shows.
ReportTable ToTable(ReportTableList const& rows, UnitAndResolutionHandler const& units,
                    std::optional<UnitAttribute> unit);

// A column of a typed row: its name in templates, and the member or method that gives its value.
template <class Row>
struct ReportColumn {
  template <class Member>
  ReportColumn(char const* name, Member member)
      : Name(name), Read([member](Row const& row) { return ToCellValue(std::invoke(member, row)); }) {}

  char const* Name;
  std::function<CellValue(Row const&)> Read;
};

// Row::Columns() lists the columns: std::vector<ReportColumn<Row>>.
template <class Row>
ReportTable ToTable(std::vector<Row> const& rows) {
  ReportTable table;
  auto const columns = Row::Columns();
  for (auto const& column : columns) table.Columns.push_back(column.Name);
  for (Row const& row : rows) {
    auto& values = table.Rows.emplace_back();
    for (auto const& column : columns) values.push_back(column.Read(row));
  }
  return table;
}

}  // namespace Kavrel::Orvo
