#pragma once

#include <array>

#include "reports/engine/Workbook.h"

namespace Kavrel::Orvo {

struct EdgeText {
  QString Text;
  CellFont Font;
};

struct EdgeValues {
  int Page, PageCount;
  QString Sheet, File;
  QDateTime Time;
};

// The left, middle and right text of a page's header or footer, its codes replaced: "&P" page, "&N" count of pages,
// "&A" sheet, "&F" file, "&D" date, "&T" time, "&L" "&C" "&R" the part, "&9" size, "&B" bold, "&I" italic,
// "&"Arial,Bold"" font, "&K6B6A61" colour, "&&" a "&".
std::array<EdgeText, 3> ReadEdge(QStringView text, EdgeValues const& values);

}  // namespace Kavrel::Orvo
