/*
 * Turns a Workbook into the XML parts of an xlsx package and writes them to a path. Save makes a
 * WorkbookWriter, whose Write walks the sheets, rows and cells and gathers parts in m_Parts until
 * its last call puts them into the file. While cells become XML, they add number formats to
 * m_Formats and texts to m_TextXml, so the style and shared string parts must be made after the
 * sheets. Cells refer to both by index, so entries may be appended but not moved or removed.
 */
#include <algorithm>
#include <cmath>
#include <functional>
#include <map>

#include "reports/engine/PageLayout.h"
#include "reports/engine/xlsx/DrawingWriter.h"
#include "reports/engine/xlsx/StylesWriter.h"

namespace Kavrel::Orvo {
namespace {

// Excel's limit for the text of one cell; TextIndex cuts longer texts to this many UTF-16 units.
constexpr int MaxTextLength = 32767;

constexpr QStringView WorkbookXml =
    uR"(<workbook xmlns="{0}spreadsheetml/2006/main"
 xmlns:r="{0}officeDocument/2006/relationships">
<bookViews><workbookView/></bookViews><sheets>{1}</sheets>{2}</workbook>)";

// Names may consist of digits; turn off the spreadsheet's "number stored as text" warning.
constexpr QStringView SheetXml =
    uR"(<worksheet xmlns="{0}spreadsheetml/2006/main"
 xmlns:r="{0}officeDocument/2006/relationships">
<sheetPr><pageSetUpPr fitToPage="{1}"/></sheetPr>
<sheetViews><sheetView workbookViewId="0" showGridLines="{2}"/></sheetViews>
<sheetFormatPr defaultRowHeight="{3}"/>{4}
<sheetData>{5}</sheetData>{6}{7}{8}
<ignoredErrors><ignoredError sqref="A1:{9}" numberStoredAsText="1"/></ignoredErrors>{10}</worksheet>)";

// With fitToPage at 1, fitToHeight 0 fits the sheet to one page across and lets it take as many
// pages downward as it needs; otherwise scale applies. F0 writes whole percents, so a Scale of
// 0.75 becomes 75.
constexpr QStringView PageXml =
    uR"(<printOptions horizontalCentered="{0}"/>
<pageMargins left="{1}" right="{2}" top="{3}" bottom="{4}" header="{5}" footer="{6}"/>
<pageSetup paperSize="{7}" scale="{8:F0}" fitToHeight="0" orientation="{9}"/>
<headerFooter><oddHeader>{10}</oddHeader><oddFooter>{11}</oddFooter></headerFooter>)";

constexpr QStringView ApplicationXml =
    uR"(<Properties xmlns="{0}officeDocument/2006/extended-properties">
<Application>{1}</Application><Company>{2}</Company><HyperlinkBase>{3}</HyperlinkBase></Properties>)";

constexpr QStringView CoreXml =
    uR"(<cp:coreProperties xmlns:cp="{0}package/2006/metadata/core-properties"
 xmlns:dc="http://purl.org/dc/elements/1.1/" xmlns:dcterms="http://purl.org/dc/terms/"
 xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance">
<dc:title>{1}</dc:title><dc:creator>{2}</dc:creator><cp:keywords>{3}</cp:keywords>
<dcterms:created xsi:type="dcterms:W3CDTF">{4}</dcterms:created></cp:coreProperties>)";

class WorkbookWriter {
 public:
  explicit WorkbookWriter(Workbook const& workbook) : m_Workbook(workbook), m_Formats(workbook.Formats) {}

  void Write(QString const& path) {
    PartLinks links;
    QString sheets, names;
    for (int i = 0; i < std::ssize(m_Workbook.Sheets); ++i) {
      Worksheet const& sheet = m_Workbook.Sheets[i];
      // Part number and sheetId count from 1, while localSheetId in HeadingRows counts from 0 and
      // takes i itself.
      QString const part = Format(u"worksheets/sheet{0}.xml", i + 1);
      QString const link = links.Add("officeDocument/2006/relationships/worksheet", part);
      sheets += Format(uR"(<sheet name="{0}" sheetId="{1}" r:id="{2}"/>)", Escaped(sheet.Name), i + 1, link);
      names += HeadingRows(sheet, i);
      m_Parts.Add("xl/" + part, "officedocument.spreadsheetml.worksheet", ToXml(sheet, i + 1));
    }
    if (!names.isEmpty()) names = "<definedNames>" + names + "</definedNames>";
    links.Add("officeDocument/2006/relationships/styles", "styles.xml");
    links.Add("officeDocument/2006/relationships/sharedStrings", "sharedStrings.xml");
    m_Parts.Add("xl/workbook.xml", "officedocument.spreadsheetml.sheet.main",
                Format(WorkbookXml, OFFICE_FORMATS, sheets, names));
    m_Parts.AddLinks("xl/workbook.xml", links);
    m_Parts.Add("xl/styles.xml", "officedocument.spreadsheetml.styles", WriteStyles(m_Formats));
    m_Parts.Add("xl/sharedStrings.xml", "officedocument.spreadsheetml.sharedStrings",
                Format(uR"(<sst xmlns="{0}spreadsheetml/2006/main">{1}</sst>)", OFFICE_FORMATS, m_TextXml));
    WriteProperties();
    m_Parts.Write(path);
  }

 private:
  // Takes the first unbroken run of repeating rows; later runs are ignored. If rows 2 and 3,
  // counted from 0, repeat, first is at 2 and last, one past the run, at 4, which gives $3:$4.
  // Apostrophes are doubled because the sheet name stands in quotes.
  static QString HeadingRows(Worksheet const& sheet, int index) {
    auto const first = std::ranges::find_if(sheet.Rows, &Row::RepeatsOnPages);
    if (first == sheet.Rows.end()) return {};
    auto const last = std::find_if_not(first, sheet.Rows.end(), std::mem_fn(&Row::RepeatsOnPages));
    QString name = sheet.Name;
    return Format(uR"(<definedName name="_xlnm.Print_Titles" localSheetId="{0}">'{1}'!${2}:${3}</definedName>)", index,
                  Escaped(name.replace("'", "''")), first - sheet.Rows.begin() + 1, last - sheet.Rows.begin());
  }

  QString ToXml(Worksheet const& sheet, int number) {
    QString columns, rows, merges, breaks;
    for (int i = 0; i < std::ssize(sheet.ColumnWidths); ++i) {
      // Points become pixels at 0.75 points each, then digits: 105 points are 140 pixels or 20
      // digits. A column without a positive width is hidden.
      double const width = sheet.ColumnWidths[i];
      columns +=
          Format(uR"(<col min="{0}" max="{0}" width="{1}" customWidth="1" hidden="{2}"/>)", i + 1, width / 0.75 / 7,
                 width > 0 ? 0 : 1);  // in digits of seven pixels
    }
    // Counted from 0; it stays 0 when no row has cells, so that the range for ignoredErrors is
    // still valid.
    int lastColumn = 0;
    for (int i = 0; i < std::ssize(sheet.Rows); ++i) {
      Row const& row = sheet.Rows[i];
      rows +=
          Format(uR"(<row r="{0}" ht="{1}" customHeight="1" hidden="{2}">)", i + 1, row.Height, row.IsHidden ? 1 : 0);
      for (int column = 0; column < std::ssize(row.Cells); ++column) {
        Cell const& cell = row.Cells[column];
        rows += ToXml(cell, i, column);
        // The spans include the cell itself, hence the - 1 below: B2 with a RowSpan of 2 and a
        // ColumnSpan of 3 gives B2:D3.
        if (cell.RowSpan == 1 && cell.ColumnSpan == 1) continue;
        merges += Format(uR"(<mergeCell ref="{0}:{1}"/>)", CellName(i, column),
                         CellName(i + cell.RowSpan - 1, column + cell.ColumnSpan - 1));
      }
      rows += "</row>";
      lastColumn = std::max(lastColumn, static_cast<int>(row.Cells.size()) - 1);
    }
    auto const neededBreaks = NeededBreaks(sheet);
    // A sheet has 16384 columns, so 0 to 16383 breaks its whole width. Each break is marked as
    // manual, which is why both counts in rowBreaks are equal.
    for (int const row : neededBreaks) breaks += Format(uR"(<brk id="{0}" max="16383" man="1"/>)", row);
    // The schema wants at least one child in cols and in mergeCells, so without children the
    // element itself is left out.
    if (!columns.isEmpty()) columns = "<cols>" + columns + "</cols>";
    if (!merges.isEmpty()) merges = "<mergeCells>" + merges + "</mergeCells>";
    if (!breaks.isEmpty()) {
      breaks = Format(uR"(<rowBreaks count="{0}" manualBreakCount="{0}">{1}</rowBreaks>)", neededBreaks.size(), breaks);
    }
    QString const lastCell = CellName(std::max(static_cast<int>(sheet.Rows.size()) - 1, 0), lastColumn);
    // The schema fixes the order of the elements in SheetXml; whatever is added must go in at its
    // proper place, or Excel may reject the sheet.
    return Format(SheetXml, OFFICE_FORMATS, sheet.Page.Scale == 1 ? 1 : 0, sheet.ShowsGridLines ? 1 : 0,
                  sheet.DefaultRowHeight, columns, rows, merges, ToXml(sheet.Page), breaks, lastCell,
                  m_Drawings.Write(m_Workbook, sheet, number));
  }

  // The first case that fits wins: text or value readable as a number, empty cell, number, flag,
  // error, and finally shared text.
  QString ToXml(Cell const& cell, int row, int column) {
    auto const* const text = std::get_if<QString>(&cell.Value);
    // As numbers, spreadsheets can calculate with them, and show them with the decimal point or comma of their user,
    // but without a plus sign.
    if (auto const number = NumberIn(cell.Value, m_Workbook.FormatOf(cell)))
      return Format(uR"(<c r="{0}" s="{1}"><v>{2}</v></c>)", CellName(row, column),
                    NumberFormat(cell.Format, number->Decimals), number->Digits);
    QString const start = Format(uR"(<c r="{0}" s="{1}")", CellName(row, column), cell.Format);
    // Formulas refuse an empty text, but take an empty cell as 0.
    if (IsEmpty(cell.Value) || IsPicture(cell.Value) || (text && text->isEmpty())) return start + "/>";
    // Infinity and NaN have no numeric form in the file; they fall through to the last line and
    // are stored as text.
    if (auto const* number = std::get_if<double>(&cell.Value); number && std::isfinite(*number))
      return start + Format(u"><v>{0}</v></c>", *number);
    if (auto const* flag = std::get_if<bool>(&cell.Value))
      return start + Format(uR"( t="b"><v>{0}</v></c>)", *flag ? 1 : 0);
    if (auto const* error = std::get_if<CellError>(&cell.Value))
      return start + Format(uR"( t="e"><v>{0}</v></c>)", Escaped(error->Text));
    return start + Format(uR"( t="s"><v>{0}</v></c>)", TextIndex(CellText(cell.Value)));
  }

  // The index of the same format with that many decimals.
  int NumberFormat(int format, int decimals) {
    if (decimals == 0) return format;
    // The size is read before the append, so it is the index the new format will get. With 5
    // formats, {2, 1} gets 5 and a copy of format 2 with one decimal; asking again finds 5, and
    // {2, 3} gets 6.
    auto const [known, isNew] = m_NumberFormats.try_emplace({format, decimals}, static_cast<int>(m_Formats.size()));
    if (isNew) m_Formats.emplace_back(m_Workbook.Formats[format]).Decimals = decimals;
    return known->second;
  }

  // Equal texts share one entry. The key is the uncut text, so two long texts that differ only
  // after the limit get an entry each.
  qsizetype TextIndex(QString const& text) {
    auto const known = m_Texts.constFind(text);
    if (known != m_Texts.cend()) return *known;
    m_TextXml += R"(<si><t xml:space="preserve">)" + Escaped(text.left(MaxTextLength)) + "</t></si>";
    // The size before the insertion is the position of the entry just appended to m_TextXml; the
    // two must grow together, or cells show the wrong texts.
    return *m_Texts.insert(text, m_Texts.size());
  }

  static QString ToXml(PageSetup const& page) {
    // Margins are kept in points, 72 to the inch, but the file wants inches: 36 becomes 0.5.
    auto const inches = [](double points) { return points / 72; };
    return Format(PageXml, page.IsCentered ? 1 : 0, inches(page.Left), inches(page.Right), inches(page.Top),
                  inches(page.Bottom), inches(page.Header), inches(page.Footer), page.Paper, page.Scale * 100,
                  page.IsLandscape ? "landscape" : "portrait", Escaped(page.HeaderText), Escaped(page.FooterText));
  }

  void WriteProperties() {
    DocumentProperties const& properties = m_Workbook.Properties;
    m_Parts.Add("docProps/app.xml", "officedocument.extended-properties",
                Format(ApplicationXml, OFFICE_FORMATS, Escaped(properties.Application), Escaped(properties.Company),
                       Escaped(properties.HyperlinkBase)));
    // W3CDTF needs the time zone; in UTC, Qt::ISODate ends the time with Z.
    m_Parts.Add("docProps/core.xml", "package.core-properties",
                Format(CoreXml, OFFICE_FORMATS, Escaped(properties.Title), Escaped(properties.Author),
                       Escaped(properties.Keywords), properties.Created.toUTC().toString(Qt::ISODate)));
    // These links belong to the package itself, hence the empty part name below; a reader starts
    // from them to find the workbook.
    PartLinks links;
    links.Add("officeDocument/2006/relationships/officeDocument", "xl/workbook.xml");
    links.Add("officeDocument/2006/relationships/extended-properties", "docProps/app.xml");
    links.Add("package/2006/relationships/metadata/core-properties", "docProps/core.xml");
    m_Parts.AddLinks({}, links);
  }

  Workbook const& m_Workbook;
  // Begins as a copy of the workbook's formats, so the Format index of a cell holds here too, and
  // Save can leave the workbook unchanged.
  std::vector<CellFormat> m_Formats;
  std::map<std::pair<int, int>, int> m_NumberFormats;  // by format and decimals
  PartsWriter m_Parts;
  // Must be declared after m_Parts, which its initializer uses.
  DrawingWriter m_Drawings{m_Parts};
  QHash<QString, qsizetype> m_Texts;
  QString m_TextXml;
};

}  // namespace

void Workbook::Save(QString const& path) const { WorkbookWriter(*this).Write(path); }

}  // namespace Kavrel::Orvo
