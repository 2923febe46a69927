#pragma once

#include <QStringList>

#include "reports/engine/Workbook.h"

namespace Kavrel::Orvo {

// A template with one sheet. The first text of each row is its command.
inline Workbook SheetTemplate(std::vector<QStringList> const& rows) {
  Workbook workbook;
  Worksheet& sheet = workbook.Sheets.emplace_back();
  sheet.Name = "Page";
  for (QStringList const& texts : rows) {
    Row& row = sheet.Rows.emplace_back();
    for (QString const& text : texts) row.Cells.push_back({text.isEmpty() ? CellValue() : CellValue(text)});
  }
  return workbook;
}

}  // namespace Kavrel::Orvo
