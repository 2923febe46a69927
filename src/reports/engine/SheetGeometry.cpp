#include "reports/engine/SheetGeometry.h"

namespace Kavrel::Orvo {

double SheetWidth(Worksheet const& sheet) {
  std::size_t columns = 0;
  for (Row const& row : sheet.Rows) columns = std::max(columns, row.Cells.size());
  double width = 0;
  for (std::size_t column = 0; column < columns; ++column) width += sheet.ColumnWidth(static_cast<int>(column));
  return width;
}

QSizeF CellSize(Worksheet const& sheet, int row, int column) {
  Cell const& cell = sheet.Rows[row].Cells[column];
  QSizeF size(0, 0);
  for (int i = 0; i < cell.ColumnSpan; ++i) size.rwidth() += sheet.ColumnWidth(column + i);
  for (int i = 0; i < cell.RowSpan; ++i) size.rheight() += RowHeight(sheet.Rows[row + i]);
  return size;
}

std::vector<bool> HeldToRowAbove(Worksheet const& sheet) {
  std::vector<bool> isHeld(sheet.Rows.size());
  for (std::size_t row = 0; row < sheet.Rows.size(); ++row) {
    for (Cell const& cell : sheet.Rows[row].Cells)
      for (int below = 1; below < cell.RowSpan; ++below) isHeld[row + static_cast<std::size_t>(below)] = true;
  }
  return isHeld;
}

QRectF PictureArea(ReportImage const& picture, QSizeF cell, CellFormat const& format) {
  constexpr double Padding = 1.5;
  QSizeF const room = cell - QSizeF(2 * Padding, 2 * Padding);
  QSizeF const size = QSizeF(picture.Width(), picture.Height()).scaled(room, Qt::KeepAspectRatio);
  double const x = format.Horizontal == HorizontalAlignment::Center  ? (room.width() - size.width()) / 2
                   : format.Horizontal == HorizontalAlignment::Right ? room.width() - size.width()
                                                                     : 0;
  double const y = format.Vertical == VerticalAlignment::Center   ? (room.height() - size.height()) / 2
                   : format.Vertical == VerticalAlignment::Bottom ? room.height() - size.height()
                                                                  : 0;
  return {QPointF(x + Padding, y + Padding), size};
}

std::vector<std::pair<ReportImage const*, QRectF>> PicturesOf(Workbook const& workbook, Worksheet const& sheet,
                                                              int row) {
  std::vector<std::pair<ReportImage const*, QRectF>> pictures;
  if (sheet.Rows[row].IsHidden) return pictures;
  auto const left = [&](int column) {
    double x = 0;
    for (int i = 0; i < column; ++i) x += sheet.ColumnWidth(i);
    return x;
  };
  for (auto const& placed : sheet.Rows[row].Pictures)
    pictures.emplace_back(&placed.Image, QRectF(left(placed.Column) + placed.X, placed.Y, placed.Width, placed.Height));
  auto const& cells = sheet.Rows[row].Cells;
  for (int column = 0; column < static_cast<int>(cells.size()); ++column) {
    auto const* picture = std::get_if<ReportImage>(&cells[column].Value);
    if (!picture) continue;
    auto const area = PictureArea(*picture, CellSize(sheet, row, column), workbook.FormatOf(cells[column]));
    if (area.isValid()) pictures.emplace_back(picture, area.translated(left(column), 0));
  }
  return pictures;
}

}  // namespace Kavrel::Orvo
