#pragma once

#include "reports/engine/Workbook.h"

namespace Kavrel::Orvo {

// The styles part of a workbook; a cell refers to its format by the format's index in the list.
constexpr int MaxDecimals = 6;
QString WriteStyles(std::vector<CellFormat> const& formats);

// Text for an element or an attribute: marks escaped, characters that the format forbids left out.
QString Escaped(QString const& text);

}  // namespace Kavrel::Orvo
