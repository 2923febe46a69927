#pragma once

#include "reports/engine/Workbook.h"

namespace Kavrel::Orvo {

// The cell formats of a workbook by their numbers, with the colours of its theme resolved. The first is the default.
std::vector<CellFormat> ReadStyles(QByteArray const& styles, QByteArray const& theme);

}  // namespace Kavrel::Orvo
