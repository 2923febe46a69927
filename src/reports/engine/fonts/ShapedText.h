#pragma once

#include "reports/engine/fonts/ReportFontCollection.h"

namespace Kavrel::Orvo {

// Whether letters of the text change their shape, order or place with their neighbours, as in Arabic, Hindi and Thai.
bool NeedsShaping(std::u32string_view text);

// The runs of such a line from left to right.
std::vector<TextRun> ShapeLine(std::u32string_view text, FontData const& font, ReportFontCollection const& fonts);

}  // namespace Kavrel::Orvo
