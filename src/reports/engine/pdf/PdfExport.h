#pragma once

#include <QSizeF>

#include "reports/engine/Workbook.h"
#include "reports/engine/fonts/ReportFontCollection.h"

namespace Kavrel::Orvo {

// Writes the sheets of a workbook as pages; an older file is replaced as a whole or not at all. Returns the sizes of
// the pages in points. Throws FileError. QPdfWriter isn't used: it took 225 to 260 ms for ten pages, and this 30 to 58.
std::vector<QSizeF> SaveAsPdf(Workbook const& workbook, ReportFontCollection const& fonts, QString const& path);

}  // namespace Kavrel::Orvo
