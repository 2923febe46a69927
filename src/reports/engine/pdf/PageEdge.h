#pragma once

#include <array>

#include "reports/engine/Workbook.h"

namespace Kavrel::Orvo {

struct EdgeText {
  QString Text;
  CellFont Font;
};

// The left, middle and right text of a page's header or footer, its codes replaced: "&P" page, "&N" count of pages,
// "&L" "&C" "&R" the part, "&9" size, "&B" bold, "&I" italic, "&"Arial,Bold"" font, "&K6B6A61" colour, "&&" a "&".
std::array<EdgeText, 3> ReadEdge(QStringView text, int page, int pageCount);

}  // namespace Kavrel::Orvo
