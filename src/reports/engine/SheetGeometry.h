#pragma once

#include <QRectF>

#include "reports/engine/Workbook.h"

namespace Kavrel::Orvo {

inline double RowHeight(Row const& row) { return row.IsHidden ? 0 : row.Height; }

double SheetWidth(Worksheet const& sheet);

// The size of a cell, or of the merged range that begins with it, in points.
QSizeF CellSize(Worksheet const& sheet, int row, int column);

// For each row, whether a merged range connects it with the row above.
std::vector<bool> HeldToRowAbove(Worksheet const& sheet);

// The area of a picture in a cell of this size: as large as possible with the same aspect ratio, and aligned like the
// cell.
QRectF PictureArea(ReportImage const& picture, QSizeF cell, CellFormat const& format);

// All pictures of a row, those of the template and those in its cells, from the upper left corner of the row.
std::vector<std::pair<ReportImage const*, QRectF>> PicturesOf(Workbook const& workbook, Worksheet const& sheet,
                                                              int row);

}  // namespace Kavrel::Orvo
