#pragma once

#include "reports/engine/Workbook.h"
#include "reports/engine/fonts/ReportFontCollection.h"

namespace Kavrel::Orvo {

struct TextLine {
  std::vector<TextRun> Runs;
  double Width;       // points
  std::size_t Start;  // in the characters of the whole text
};

// From one line of a text to the next, as spreadsheet programs set them.
inline double LineHeight(CellFont const& font) { return font.Size * 1.3; }
// The same for the tallest of their usual fonts. Rows with wrapped text get this height for each line.
inline double TallLineHeight(CellFont const& font) { return font.Size * 1.37; }

// The lines of a text; with a width above 0 they are broken between words, and within a word that is too long. Negative
// numbers get a minus sign.
std::vector<TextLine> BreakIntoLines(std::u32string text, CellFont const& font, ReportFontCollection const& fonts,
                                     double width);

// The width of a cell that its text can take.
double TextWidthOf(QSizeF cell, CellFormat const& format);

// Makes rows without a height of their own as high as their wrapped texts need. A text that is too long for its
// page, or for the highest row there is, goes on in further rows.
void FitRowHeights(Workbook& workbook, ReportFontCollection const& fonts);

}  // namespace Kavrel::Orvo
