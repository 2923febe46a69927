#include "reports/engine/TextLayout.h"

#include <algorithm>
#include <cmath>
#include <list>

#include "reports/engine/PageLayout.h"
#include "reports/engine/SheetGeometry.h"
#include "reports/engine/fonts/FontMeasures.h"
#include "reports/engine/fonts/ShapedText.h"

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

bool IsChineseOrJapanese(char32_t c) {
  return (c >= 0x2e80 && c < 0xa000) || (c >= 0xf900 && c < 0xfb00) || c >= 0x20000;
}

// The end of the line that begins at start: after a blank, before a Chinese or Japanese character, else within a word,
// but not between a letter and its marks.
std::size_t LineEnd(std::u32string_view text, std::vector<double> const& advances, std::size_t start, double width) {
  std::size_t end = start;
  double x = 0;
  for (std::size_t i = start; i < text.size(); ++i) {
    if (i > start && (text[i - 1] == U' ' || IsChineseOrJapanese(text[i]))) end = i;
    x += advances[i];
    if (x <= width || text[i] == U' ' || i == start) continue;
    if (end > start) return end;
    for (end = i; end > start && QChar::isMark(text[end]);) --end;
    return end > start ? end : i;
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

// Gives rows the height of their texts. A long text becomes several rows, so that a page can end between its lines; on
// each page they become one row again.
class RowFitter {
 public:
  RowFitter(Workbook const& workbook, Worksheet& sheet, ReportFontCollection const& fonts)
      : m_Workbook(workbook), m_Sheet(sheet), m_Fonts(fonts), m_IsHeld(HeldToRowAbove(sheet)) {
    m_IsHeld.push_back(false);
  }

  void Run() {
    std::vector<Row> rows;
    for (int row = 0; row < std::ssize(m_Sheet.Rows); ++row) {
      Fit(row);
      if (!Divide(row, rows)) rows.push_back(std::move(m_Sheet.Rows[row]));
      m_Parts.resize(rows.size());
    }
    m_Sheet.Rows = std::move(rows);
    if (!m_LongTexts.empty()) Join();
  }

 private:
  struct LongText {
    Row Source;
    std::vector<std::vector<std::size_t>> Starts;  // of the lines and of the end, by column
  };
  struct Part {
    LongText const* Text = nullptr;
    std::size_t FirstLine = 0, EndLine = 0;
  };

  std::vector<TextLine> LinesOf(int row, int column) const {
    Cell const& cell = m_Sheet.Rows[row].Cells[column];
    CellFormat const& format = m_Workbook.FormatOf(cell);
    double const width = format.Wraps ? TextWidthOf(CellSize(m_Sheet, row, column), format) : 0;
    return BreakIntoLines(CellText(cell.Value).toStdU32String(), format.Font, m_Fonts, width);
  }

  // A height that is set stays, unless wrapped text needs more.
  void Fit(int index) {
    Row& row = m_Sheet.Rows[index];
    bool const isFixed = std::exchange(row.HasFixedHeight, true);
    if (!isFixed) row.Height = m_Sheet.DefaultRowHeight;
    for (int column = 0; column < std::ssize(row.Cells); ++column) {
      Cell const& cell = row.Cells[column];
      CellFormat const& format = m_Workbook.FormatOf(cell);
      if ((isFixed || cell.RowSpan > 1) && !format.Wraps) continue;
      if (CellText(cell.Value).isEmpty()) continue;
      std::size_t const lines = LinesOf(index, column).size();
      double const lineHeight = LineHeight(format.Font), room = CellSize(m_Sheet, index, column).height();
      if (isFixed && static_cast<double>(lines) * lineHeight <= room) continue;
      // With the space that the template leaves above and below a single line.
      constexpr double MostSpace = 6;
      double const height =
          TextHeight(format.Font, lines) + (isFixed ? std::clamp(room - lineHeight, 0.0, MostSpace) : 0);
      // The rows below are fitted later, and only grow.
      if (height > room) row.Height += height - room;
    }
  }

  // Adds a row for each line of a long text; returns false for other rows.
  bool Divide(int index, std::vector<Row>& rows) {
    constexpr std::size_t LeastLines = 2;  // before and after the end of a page
    Row& row = m_Sheet.Rows[index];
    bool const hasPicture = !row.Pictures.empty() || std::ranges::any_of(row.Cells, IsPicture, &Cell::Value);
    if (m_IsHeld[index] || m_IsHeld[index + 1] || row.IsTableHead || hasPicture) return false;
    LongText text;
    std::size_t count = 0;
    double lineHeight = 0;
    for (int column = 0; column < std::ssize(row.Cells); ++column) {
      auto& starts = text.Starts.emplace_back();
      CellFont const& font = m_Workbook.FormatOf(row.Cells[column]).Font;
      if (row.Height < 2 * LeastLines * LineHeight(font)) continue;
      QString const value = CellText(row.Cells[column].Value);
      if (value.size() < qsizetype(2 * LeastLines)) continue;
      for (TextLine const& line : LinesOf(index, column)) starts.push_back(line.Start);
      count = std::max(count, starts.size());
      starts.push_back(value.toStdU32String().size());
      lineHeight = std::max(lineHeight, TallLineHeight(font));
    }
    if (count < 2 * LeastLines) return false;
    text.Source = std::move(row);
    LongText const* const source = &m_LongTexts.emplace_back(std::move(text));
    for (std::size_t line = 0, end = 0; line < count; line = end) {
      end = line == 0 ? LeastLines : line + LeastLines == count ? count : line + 1;
      Row& part = rows.emplace_back(source->Source);
      part.Height = static_cast<double>(end - line) * lineHeight;
      if (line > 0) part.BreaksBefore = false;
      if (end < count) part.KeepsWithNext = false;
      m_Parts.push_back({source, line, end});
    }
    return true;
  }

  // What is on one page becomes one row again.
  void Join() {
    std::vector<bool> beginsPage(m_Sheet.Rows.size());
    int last = -1;
    for (SheetPage const& page : BreakIntoPages(m_Sheet)) {
      auto const first = std::ranges::find_if(page, [last](RowOnPage const& row) { return row.Row > last; });
      if (first != page.end()) beginsPage[first->Row] = true;
      if (!page.empty()) last = std::max(last, page.back().Row);
    }
    std::vector<Row> rows;
    for (std::size_t row = 0, next = 0; row < m_Sheet.Rows.size(); row = next) {
      Row& joined = rows.emplace_back(std::move(m_Sheet.Rows[row]));
      Part part = m_Parts[row];
      for (next = row + 1; next < m_Sheet.Rows.size() && part.Text && m_Parts[next].Text == part.Text; ++next) {
        if (beginsPage[next] || joined.Height + m_Sheet.Rows[next].Height > MaxRowHeight) break;
        joined.Height += m_Sheet.Rows[next].Height;
        joined.KeepsWithNext = m_Sheet.Rows[next].KeepsWithNext;
        part.EndLine = m_Parts[next].EndLine;
      }
      if (!part.Text) continue;
      for (std::size_t column = 0; column < joined.Cells.size(); ++column) {
        auto const& starts = part.Text->Starts[column];
        if (starts.empty()) {
          if (part.FirstLine > 0) joined.Cells[column].Value = {};
          continue;
        }
        std::size_t const start = starts[std::min(part.FirstLine, starts.size() - 1)];
        std::size_t const end = starts[std::min(part.EndLine, starts.size() - 1)];
        std::u32string const whole = CellText(part.Text->Source.Cells[column].Value).toStdU32String();
        QString text = QString::fromStdU32String(whole.substr(start, end - start));
        while (!text.isEmpty() && text.back().isSpace()) text.chop(1);
        joined.Cells[column].Value = text;
      }
    }
    m_Sheet.Rows = std::move(rows);
  }

  Workbook const& m_Workbook;
  Worksheet& m_Sheet;
  ReportFontCollection const& m_Fonts;
  std::vector<bool> m_IsHeld;
  std::vector<Part> m_Parts;  // of the rows
  std::list<LongText> m_LongTexts;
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
      auto runs = NeedsShaping(line) ? ShapeLine(line, data, fonts) : SplitIntoRuns(line, data, fonts);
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
  for (std::size_t i = 0; i < workbook.Sheets.size(); ++i) {
    RowFitter(workbook, workbook.Sheets[i], fonts).Run();
    if (auto rest = RepeatTableHeads(workbook.Sheets[i]))
      workbook.Sheets.insert(workbook.Sheets.begin() + static_cast<std::ptrdiff_t>(i) + 1, std::move(*rest));
  }
}

}  // namespace Kavrel::Orvo
