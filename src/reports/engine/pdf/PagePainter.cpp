#include "reports/engine/pdf/PagePainter.h"

#include <algorithm>

#include "reports/engine/SheetGeometry.h"

namespace Kavrel::Orvo {
namespace {

constexpr double TextPadding = 2;

// Width and dashes of the line styles, in the order of LineStyle.
constexpr struct {
  double Width;
  char const* Dashes;
} Lines[] = {{0, ""},
             {0.25, ""},
             {0.5, "0.5 1"},
             {0.5, "4 1.5 1 1.5 1 1.5"},
             {0.5, "4 1.5 1 1.5"},
             {0.5, "3 1.5"},
             {0.5, ""},
             {1.25, "6 2 2 2 2 2"},
             {1.25, "6 2 2 2"},
             {1.25, "6 2 2 2"},
             {1.25, "5 2"},
             {1.25, ""},
             {2, ""},
             {0.4, ""}};

QByteArray Join(std::initializer_list<double> numbers) {
  QByteArray text;
  for (double const number : numbers) text += PdfNumber(number) + " ";
  return text;
}
QByteArray Color(QRgb color) { return Join({qRed(color) / 255.0, qGreen(color) / 255.0, qBlue(color) / 255.0}); }
QByteArray Box(QRectF const& area) { return Join({area.x(), -area.bottom(), area.width(), area.height()}) + "re "; }

HorizontalAlignment GeneralAlignment(CellValue const& value, CellFormat const& format) {
  if (std::holds_alternative<double>(value) || NumberIn(value, format)) return HorizontalAlignment::Right;
  return std::holds_alternative<QString>(value) ? HorizontalAlignment::Left : HorizontalAlignment::Center;
}

}  // namespace

QByteArray PagePainter::Paint(Worksheet const& sheet, SheetPage const& page, int number, int count) {
  m_Sheet = &sheet;
  PageSetup const& setup = sheet.Page;
  QSizeF const paper = setup.Size();
  double const scale = PageScale(sheet);
  double left = setup.Left;
  if (setup.IsCentered) left += (paper.width() - setup.Left - setup.Right - SheetWidth(sheet) * scale) / 2;

  m_Content = "q " + Join({scale, 0, 0, scale, left, paper.height() - setup.Top}) + "cm\n";
  for (RowOnPage const& row : page) PaintFills(row);
  for (RowOnPage const& row : page) PaintBorders(row);
  for (RowOnPage const& row : page) PaintPictures(row);
  for (RowOnPage const& row : page) PaintTexts(row);
  m_Content += "Q\nq " + Join({1, 0, 0, 1, 0, paper.height()}) + "cm\n";
  EdgeValues const values{number, count, sheet.Name, m_Workbook.Properties.Title,
                          m_Workbook.Properties.Created.toLocalTime()};
  PaintEdge(setup.HeaderText, false, values);
  PaintEdge(setup.FooterText, true, values);
  return std::exchange(m_Content, {}) + "Q\n";
}

double PagePainter::ColumnLeft(int column) const {
  double x = 0;
  for (int i = 0; i < column; ++i) x += m_Sheet->ColumnWidth(i);
  return x;
}

QRectF PagePainter::CellArea(RowOnPage const& row, int column) const {
  return {QPointF(ColumnLeft(column), row.Y), CellSize(*m_Sheet, row.Row, column)};
}

void PagePainter::PaintFills(RowOnPage const& row) {
  auto const& cells = m_Sheet->Rows[row.Row].Cells;
  for (int column = 0; column < static_cast<int>(cells.size()); ++column) {
    auto const& fill = m_Workbook.FormatOf(cells[column]).Fill;
    if (fill && !cells[column].IsCovered) m_Content += Color(*fill) + "rg " + Box(CellArea(row, column)) + "f\n";
  }
}

// A merged range has the lines of the cells at its edges, none inside.
void PagePainter::PaintBorders(RowOnPage const& row) {
  auto const& cells = m_Sheet->Rows[row.Row].Cells;
  for (int column = 0; column < static_cast<int>(cells.size()); ++column) {
    Cell const& cell = cells[column];
    if (cell.IsCovered) continue;
    QRectF const area = CellArea(row, column);
    CellFormat const& first = m_Workbook.FormatOf(cell);
    Row const& lastRow = m_Sheet->Rows[row.Row + cell.RowSpan - 1];
    CellFormat const& last = m_Workbook.FormatOf(lastRow.Cells[column + cell.ColumnSpan - 1]);
    PaintLine(first.Left, area.topLeft(), area.bottomLeft());
    PaintLine(first.Top, area.topLeft(), area.topRight());
    PaintLine(last.Right, area.topRight(), area.bottomRight());
    PaintLine(last.Bottom, area.bottomLeft(), area.bottomRight());
  }
}

void PagePainter::PaintLine(Border const& border, QPointF from, QPointF to) {
  if (border.Style == LineStyle::None) return;
  auto const& [width, dashes] = Lines[static_cast<int>(border.Style)];
  m_Content += Color(border.Color) + "RG " + PdfNumber(width) + " w [" + dashes + "] 0 d ";
  auto const line = [&](QPointF offset) {
    m_Content += Join({from.x() + offset.x(), -from.y() - offset.y()}) + "m " +
                 Join({to.x() + offset.x(), -to.y() - offset.y()}) + "l S\n";
  };
  if (border.Style != LineStyle::Double) return line({});
  QPointF const aside = from.x() == to.x() ? QPointF(0.75, 0) : QPointF(0, 0.75);
  line(aside), line(-aside);
}

void PagePainter::PaintPictures(RowOnPage const& row) {
  for (auto const& [picture, place] : PicturesOf(m_Workbook, *m_Sheet, row.Row)) {
    QRectF const area = place.translated(0, row.Y);
    m_Content += "q " + Join({area.width(), 0, 0, area.height(), area.x(), -area.bottom()}) + "cm " +
                 m_Images.Use(*picture) + " Do Q\n";
  }
}

void PagePainter::PaintTexts(RowOnPage const& row) {
  auto const& cells = m_Sheet->Rows[row.Row].Cells;
  for (int column = 0; column < static_cast<int>(cells.size()); ++column) {
    Cell const& cell = cells[column];
    QString const text = CellText(cell.Value);
    if (text.isEmpty() || cell.IsCovered) continue;
    CellFormat format = m_Workbook.FormatOf(cell);
    if (format.Horizontal == HorizontalAlignment::General) {
      format.Horizontal = GeneralAlignment(cell.Value, format);
      format.Indent = 0;
    }
    PaintText(text, row, column, format);
  }
}

void PagePainter::PaintText(QString const& text, RowOnPage const& row, int column, CellFormat const& format) {
  QRectF const cell = CellArea(row, column);
  double const width = TextWidthOf(cell.size(), format);
  CellFont font = format.Font;
  auto lines = BreakIntoLines(text.toStdU32String(), font, m_Texts, format.Wraps ? width : 0);
  double const widest = std::ranges::max(lines, {}, &TextLine::Width).Width;
  if (format.ShrinksToFit && !format.Wraps && widest > width) {
    font.Size *= width / widest;
    lines = BreakIntoLines(text.toStdU32String(), font, m_Texts, 0);
  }
  bool const isTooWide = widest > width && !format.ShrinksToFit;
  bool const isTooHigh = static_cast<double>(lines.size()) * LineHeight(font) > cell.height() + LineHeight(font) / 2;
  if (isTooWide || isTooHigh) {
    QRectF const room = isTooWide ? WithEmptyNeighbours(row, column, format.Horizontal) : cell;
    m_Content += "q " + Box(room) + "W n\n";
  }
  double const indent = cell.width() - 2 * TextPadding - width;
  QRectF const area = cell.adjusted(TextPadding + (format.Horizontal == HorizontalAlignment::Left ? indent : 0), 0,
                                    -TextPadding - (format.Horizontal == HorizontalAlignment::Right ? indent : 0), 0);
  // The lines fill a row that has grown with its text, so that there is no gap before a text that goes on in the next
  // row.
  double const count = static_cast<double>(lines.size());
  double const lineHeight =
      count > 1 ? std::clamp(cell.height() / count, LineHeight(font), TallLineHeight(font)) : LineHeight(font);
  PaintLines(lines, font, lineHeight, area, format.Horizontal, isTooHigh ? VerticalAlignment::Top : format.Vertical);
  if (isTooWide || isTooHigh) m_Content += "Q\n";
}

QRectF PagePainter::WithEmptyNeighbours(RowOnPage const& row, int column, HorizontalAlignment horizontal) const {
  auto const& cells = m_Sheet->Rows[row.Row].Cells;
  int first = column, last = column + cells[column].ColumnSpan - 1;
  int const end = static_cast<int>(cells.size());
  auto const isFree = [&](int other) {
    return other >= 0 && other < end && IsEmpty(cells[other].Value) && !cells[other].IsCovered;
  };
  bool const goesRight = cells[column].ColumnSpan == 1 && horizontal != HorizontalAlignment::Right;
  while (goesRight && isFree(last + 1)) ++last;
  if (cells[column].ColumnSpan == 1 && horizontal != HorizontalAlignment::Left)
    while (isFree(first - 1)) --first;
  QRectF const cell = CellArea(row, column);
  double const left = ColumnLeft(first);
  double right = ColumnLeft(last + 1);
  if (goesRight && last + 1 == end) {  // nothing is between it and the page's margin
    PageSetup const& page = m_Sheet->Page;
    right = std::max(right, (page.Size().width() - page.Left - page.Right) / PageScale(*m_Sheet));
  }
  return {left, cell.y(), right - left, cell.height()};
}

void PagePainter::PaintLines(std::vector<TextLine> const& lines, CellFont const& font, double lineHeight,
                             QRectF const& area, HorizontalAlignment horizontal, VerticalAlignment vertical) {
  PdfTrueTypeData const& data = m_Texts.Find(font.Family, font.IsBold, font.IsItalic).Font;
  double const capHeight = font.Size * (data.CapHeight > 0 ? data.CapHeight : data.Ascent) / data.UnitsPerEm;
  double const free = area.height() - static_cast<double>(lines.size()) * lineHeight;
  double baseline = area.y() + (lineHeight + capHeight) / 2;
  if (vertical != VerticalAlignment::Top) baseline += vertical == VerticalAlignment::Center ? free / 2 : free;
  for (TextLine const& line : lines) {
    double x = area.x();
    if (horizontal == HorizontalAlignment::Center) x += (area.width() - line.Width) / 2;
    if (horizontal == HorizontalAlignment::Right) x += area.width() - line.Width;
    m_Content += "BT " + Color(font.Color) + "rg " + Join({x, -baseline}) + "Td ";
    for (TextRun const& run : line.Runs) m_Content += m_Fonts.Show(run, font.Size);
    m_Content += "ET\n";
    if (font.IsUnderlined) {
      double const below = -font.Size * data.UnderlinePosition / data.UnitsPerEm;
      PaintLine({LineStyle::Thin, font.Color}, {x, baseline + below}, {x + line.Width, baseline + below});
    }
    baseline += lineHeight;
  }
}

void PagePainter::PaintEdge(QString const& text, bool isFooter, EdgeValues const& values) {
  if (text.isEmpty()) return;
  PageSetup const& page = m_Sheet->Page;
  QSizeF const paper = page.Size();
  QRectF const area(page.Left, page.Header, paper.width() - page.Left - page.Right,
                    paper.height() - page.Header - page.Footer);
  static constexpr HorizontalAlignment Places[] = {HorizontalAlignment::Left, HorizontalAlignment::Center,
                                                   HorizontalAlignment::Right};
  auto const parts = ReadEdge(text, values);
  for (std::size_t i = 0; i < parts.size(); ++i) {
    if (parts[i].Text.isEmpty()) continue;
    auto const lines = BreakIntoLines(parts[i].Text.toStdU32String(), parts[i].Font, m_Texts, 0);
    PaintLines(lines, parts[i].Font, LineHeight(parts[i].Font), area, Places[i],
               isFooter ? VerticalAlignment::Bottom : VerticalAlignment::Top);
  }
}

}  // namespace Kavrel::Orvo
