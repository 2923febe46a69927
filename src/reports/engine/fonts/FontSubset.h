#pragma once

#include <set>

#include "reports/engine/fonts/PdfTrueTypeData.h"

namespace Kavrel::Orvo {

// A font file that holds only these glyphs and the parts they are made of. Glyphs keep their numbers.
QByteArray MakeFontSubset(PdfTrueTypeData const& font, std::set<int> const& glyphs);

}  // namespace Kavrel::Orvo
