#pragma once

#include <QColor>
#include <QDateTime>
#include <QSizeF>
#include <vector>

#include "reports/engine/CellValue.h"

namespace Kavrel::Orvo {

// The line styles of the spreadsheet format, in the order of the table in Workbook.cpp.
enum class LineStyle {
  None,
  Hair,
  Dotted,
  DashDotDot,
  DashDot,
  Dashed,
  Thin,
  MediumDashDotDot,
  SlantDashDot,
  MediumDashDot,
  MediumDashed,
  Medium,
  Thick,
  Double
};
char const* LineStyleName(LineStyle style);
LineStyle LineStyleByName(QStringView name);

struct Border {
  LineStyle Style = LineStyle::None;
  QRgb Color = 0xff000000;
  bool operator==(Border const&) const = default;
};

enum class HorizontalAlignment { General, Left, Center, Right };
enum class VerticalAlignment { Top, Center, Bottom };

struct CellFont {
  QString Family = QStringLiteral("Arial");
  double Size = 10;  // points
  bool IsBold = false, IsItalic = false, IsUnderlined = false;
  QRgb Color = 0xff000000;
  bool operator==(CellFont const&) const = default;
};

struct CellFormat {
  CellFont Font;
  std::optional<QRgb> Fill;
  Border Left, Right, Top, Bottom;
  HorizontalAlignment Horizontal = HorizontalAlignment::General;
  VerticalAlignment Vertical = VerticalAlignment::Bottom;
  int Indent = 0;
  bool Wraps = false, ShrinksToFit = false;
  bool IsText = false;  // a value stays a text, even if it consists of digits only
  int Decimals = -1;    // of a number in the file; below 0: as many as it has. In memory such a number is a text
  bool HasOtherNumberFormat = false;  // such as a date or a percentage; only in a template's file
  bool operator==(CellFormat const&) const = default;
};

// The spans of a merged range are stored in its upper left cell; the cells below it keep their borders.
struct Cell {
  CellValue Value;
  int Format = 0;  // index into Workbook::Formats
  int RowSpan = 1, ColumnSpan = 1;
  bool IsCovered = false;  // by a merged range that begins at another cell
};

// A picture that belongs to the template itself, such as a frame or a mark. Points, from the cell's upper left corner.
struct PlacedPicture {
  ReportImage Image;
  int Column;
  double X, Y, Width, Height;
};

struct Row {
  std::vector<Cell> Cells;
  std::vector<PlacedPicture> Pictures;
  double Height = 12.75;  // points
  bool HasFixedHeight = false, IsHidden = false;
  bool BreaksBefore = false;    // a new page begins with this row
  bool KeepsWithNext = false;   // no page ends with this row
  bool RepeatsOnPages = false;  // the heading rows of the sheet
  int Table = 0;                // the same for all rows of a table; 0 outside of tables
  bool IsTableHead = false;     // shown again on each page on which the table goes on
};

struct PageSetup {
  int Paper = 9;  // the spreadsheet format's number; 9 is A4
  bool IsLandscape = false;
  double Left = 50.4, Right = 50.4, Top = 54, Bottom = 54;  // margins in points
  double Header = 21.6, Footer = 21.6;
  double Scale = 1;  // at most: a sheet that is wider than its page is made to fit
  bool IsCentered = false;
  // Three parts each, left, centre and right, with "&P" for the page, "&N" for the count of pages, "&&" for "&".
  QString HeaderText, FooterText;

  QSizeF Size() const;  // points, as printed
};

struct Worksheet {
  QString Name;
  std::vector<Row> Rows;
  std::vector<double> ColumnWidths;  // points; 0: hidden
  double DefaultColumnWidth = 48, DefaultRowHeight = 12.75;
  PageSetup Page;
  bool ShowsGridLines = true;

  double ColumnWidth(int column) const {
    return column < static_cast<int>(ColumnWidths.size()) ? ColumnWidths[column] : DefaultColumnWidth;
  }
};

struct DocumentProperties {
  QString Title, Keywords, Author, Company, HyperlinkBase, Application;
  QDateTime Created = QDateTime::currentDateTimeUtc();
};

// A spreadsheet in memory: what a report needs of it, nothing else. Formats are plain values that every sheet shares.
class Workbook {
 public:
  // Throws ReportError when the data is no workbook, or holds what a report cannot show; name is used in that text.
  static Workbook Load(QByteArray const& data, QString const& name);
  // Throws FileError when the file cannot be written; an older one then stays as it was.
  void Save(QString const& path) const;

  int FormatIndex(CellFormat const& format);
  CellFormat const& FormatOf(Cell const& cell) const { return Formats[cell.Format]; }

  QString Name;
  std::vector<Worksheet> Sheets;
  std::vector<CellFormat> Formats{CellFormat()};
  DocumentProperties Properties;
};

// A text that is written as a number into the spreadsheet: its digits without a plus sign, and how many are decimals.
struct NumberText {
  QString Digits;
  int Decimals;
};
std::optional<NumberText> NumberIn(CellValue const& value, CellFormat const& format);

// "C7" for row 6, column 2.
QString CellName(int row, int column);

}  // namespace Kavrel::Orvo
