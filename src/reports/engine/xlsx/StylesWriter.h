#pragma once

#include "reports/engine/Workbook.h"

namespace Kavrel::Orvo {

constexpr int TextFormat = 49;  // the number of the number format "Text"
constexpr int MaxDecimals = 6;

// The styles part of a workbook; a cell refers to its format by the format's index in the list.
QString WriteStyles(std::vector<CellFormat> const& formats);

// Text for an element or an attribute: marks escaped, characters that the format forbids left out.
QString Escaped(QString const& text);

}  // namespace Kavrel::Orvo
