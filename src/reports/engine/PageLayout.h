#pragma once

#include "reports/engine/Workbook.h"

namespace Kavrel::Orvo {

// A row on a page: its index in the sheet and its distance from the top of the page's area, in the sheet's points.
struct RowOnPage {
  int Row;
  double Y;
};
using SheetPage = std::vector<RowOnPage>;

// The factor that makes a sheet fit the width of its page.
double PageScale(Worksheet const& sheet);

// The height that a page has for rows, in the sheet's points.
double PageHeight(Worksheet const& sheet);

// Distributes the rows over pages. Heading rows are repeated on each further page, and those of
// a table while it goes on; merged ranges are not divided.
std::vector<SheetPage> BreakIntoPages(Worksheet const& sheet);

// Writes the heading of a table again at the top of each page on which the table goes on, since other programs repeat
// only one heading on all pages of a sheet. Where the template lets them do that, what follows the table on further
// pages is moved to a sheet of its own, which is returned.
std::optional<Worksheet> RepeatTableHeads(Worksheet& sheet);

// The rows that need a page break before them in the saved spreadsheet, so that other programs do not divide merged
// ranges either.
std::vector<int> NeededBreaks(Worksheet const& sheet);

}  // namespace Kavrel::Orvo
