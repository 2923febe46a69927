#pragma once

#include "reports/engine/Workbook.h"
#include "reports/engine/fonts/ReportFontCollection.h"

namespace Kavrel::Orvo {

// Writes the sheets of a workbook as pages; an older file is replaced as a whole or not at all. Throws FileError.
void SaveAsPdf(Workbook const& workbook, ReportFontCollection const& fonts, QString const& path);

}  // namespace Kavrel::Orvo
