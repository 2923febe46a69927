#include "reports/engine/TextLayout.h"

#include <algorithm>
#include <cmath>

#include "reports/engine/PageLayout.h"
#include "reports/engine/SheetGeometry.h"
#include "reports/engine/fonts/FontMeasures.h"

namespace Kavrel::Orvo {
namespace {

constexpr double Padding = 2, IndentWidth = 7;
constexpr double MaxRowHeight = 409;  // of the spreadsheet format

// How far each character moves the next one, in points.
std::vector<double> AdvancesOf(std::vector<TextRun> const& runs, double size) {
  std::vector<double> advances;
  for (TextRun const& run : runs) {
    PdfTrueTypeData const& font = run.Font->Font;
    for (std::size_t i = 0; i < run.Glyphs.size(); ++i) {
      int width = GlyphWidth(run.Glyphs[i], font.GlyphWidths);
      if (i > 0) width += font.Kern.value(MakeHash(run.Glyphs[i - 1], run.Glyphs[i]));
      advances.push_back(size * width / font.UnitsPerEm);
    }
  }
  return advances;
}

// The end of the line that begins at start.
std::size_t LineEnd(std::u32string_view text, std::vector<double> const& advances, std::size_t start, double width) {
  std::size_t lastBlank = 0;
  double x = 0;
  for (std::size_t i = start; i < text.size(); ++i) {
    if (text[i] == U' ') lastBlank = i;
    x += advances[i];
    if (x > width && text[i] != U' ' && i > start) return lastBlank > start ? lastBlank + 1 : i;
  }
  return text.size();
}

// In whole pixels, as those programs do: a row of a template that holds one line stays as high as it looked there.
double TextHeight(CellFont const& font, std::size_t lines) {
  constexpr double Pixel = 0.75;
  double const height = lines > 1 ? static_cast<double>(lines) * TallLineHeight(font) : LineHeight(font);
  return std::floor(height / Pixel) * Pixel;
}

// As long as before: a hyphen in front of a number becomes a minus sign, those within "F1-F2" or a date stay.
std::u32string WithMinusSigns(std::u32string text) {
  for (std::size_t i = 0; i + 1 < text.size(); ++i) {
    bool const isWithinWord = i > 0 && QChar::isLetterOrNumber(text[i - 1]);
    if (text[i] == U'-' && !isWithinWord && QChar::isDigit(text[i + 1])) text[i] = U'\u2212';
  }
  return text;
}

class RowFitter {
 public:
  RowFitter(Workbook& workbook, Worksheet& sheet, ReportFontCollection const& fonts)
      : m_Workbook(workbook), m_Sheet(sheet), m_Fonts(fonts), m_IsHeld(HeldToRowAbove(sheet)) {
    m_IsHeld.push_back(false);
  }

  void Run() {
    for (int row = 0; row < std::ssize(m_Sheet.Rows); ++row)
      if (!m_Sheet.Rows[row].HasFixedHeight) Fit(row, MaxRowHeight);
    FillPages();
  }

 private:
  bool CanGoOn(int row) const { return !m_Sheet.Rows[row].HasFixedHeight && !m_IsHeld[row] && !m_IsHeld[row + 1]; }

  // Gives a row the height of its texts. Text beyond the given height continues in the row below.
  void Fit(int index, double highest) {
    Row& row = m_Sheet.Rows[index];
    std::optional<Row> below;
    row.Height = m_Sheet.DefaultRowHeight;
    for (int column = 0; column < std::ssize(row.Cells); ++column) {
      Cell& cell = row.Cells[column];
      std::u32string const text = CellText(cell.Value).toStdU32String();
      if (text.empty() || cell.RowSpan > 1) continue;
      CellFormat const& format = m_Workbook.FormatOf(cell);
      double const width = format.Wraps ? TextWidthOf(CellSize(m_Sheet, index, column), format) : 0;
      auto const lines = BreakIntoLines(text, format.Font, m_Fonts, width);
      auto const most = static_cast<std::size_t>(std::max(highest / TallLineHeight(format.Font), 1.0));
      row.Height = std::max(row.Height, TextHeight(format.Font, std::min(lines.size(), most)));
      if (lines.size() <= most || !CanGoOn(index)) continue;
      if (!below) {
        below.emplace().Cells = row.Cells;
        for (Cell& empty : below->Cells) empty.Value = {};
      }
      std::size_t const rest = lines[most].Start;
      below->Cells[column].Value = QString::fromStdU32String(text.substr(rest));
      cell.Value = QString::fromStdU32String(text.substr(0, rest)).trimmed();
    }
    if (!below) return;
    m_Sheet.Rows.insert(m_Sheet.Rows.begin() + index + 1, std::move(*below));
    m_IsHeld.insert(m_IsHeld.begin() + index + 1, false);
    Fit(index + 1, MaxRowHeight);
  }

  // A text of several lines begins on the page of its heading, however little of it fits there.
  void FillPages() {
    constexpr double LongText = 60, LeastRoom = 30;
    auto pages = BreakIntoPages(m_Sheet);
    for (std::size_t page = 1; page < pages.size(); ++page) {
      if (pages[page - 1].empty()) continue;
      auto const [last, y] = pages[page - 1].back();
      double const room = PageHeight(m_Sheet) - y - m_Sheet.Rows[last].Height;
      Row const& next = m_Sheet.Rows[last + 1];
      if (room < LeastRoom || next.Height < LongText || next.BreaksBefore || !CanGoOn(last + 1)) continue;
      Fit(last + 1, room);
      pages = BreakIntoPages(m_Sheet);
    }
  }

  Workbook& m_Workbook;
  Worksheet& m_Sheet;
  ReportFontCollection const& m_Fonts;
  std::vector<bool> m_IsHeld;
};

}  // namespace

std::vector<TextLine> BreakIntoLines(std::u32string text, CellFont const& font, ReportFontCollection const& fonts,
                                     double width) {
  text = WithMinusSigns(std::move(text));
  FontData const& data = fonts.Find(font.Family, font.IsBold, font.IsItalic);
  std::vector<TextLine> lines;
  for (std::size_t start = 0; start <= text.size();) {
    std::size_t const end = std::min(text.find(U'\n', start), text.size());
    std::u32string_view const paragraph = std::u32string_view(text).substr(start, end - start);
    std::vector<double> advances;
    if (width > 0) advances = AdvancesOf(SplitIntoRuns(paragraph, data, fonts), font.Size);
    std::size_t at = 0;
    do {
      std::size_t const next = width > 0 ? LineEnd(paragraph, advances, at, width) : paragraph.size();
      std::u32string_view line = paragraph.substr(at, next - at);
      while (width > 0 && line.ends_with(U' ')) line.remove_suffix(1);
      auto runs = SplitIntoRuns(line, data, fonts);
      double const lineWidth = WidthOf(runs) * font.Size;
      lines.push_back({std::move(runs), lineWidth, start + at});
      at = next;
    } while (at < paragraph.size());
    start = end + 1;
  }
  return lines;
}

double TextWidthOf(QSizeF cell, CellFormat const& format) {
  return std::max(cell.width() - 2 * Padding - IndentWidth * format.Indent, 1.0);
}

void FitRowHeights(Workbook& workbook, ReportFontCollection const& fonts) {
  for (Worksheet& sheet : workbook.Sheets) RowFitter(workbook, sheet, fonts).Run();
}

}  // namespace Kavrel::Orvo
