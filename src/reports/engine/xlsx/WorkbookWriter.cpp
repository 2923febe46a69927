#include <QFileInfo>
#include <cmath>

#include "platform/CompositeFormat.h"
#include "platform/Zip.h"
#include "reports/engine/ReportError.h"
#include "reports/engine/SheetGeometry.h"
#include "reports/engine/xlsx/StylesWriter.h"

namespace Kavrel::Orvo {
namespace {

constexpr int MaxTextLength = 32767;
constexpr double EmuPerPoint = 12700, PointsPerInch = 72;

#define OFFICE "http://schemas.openxmlformats.org/"
constexpr QStringView Relationships = u"" OFFICE "officeDocument/2006/relationships";

class WorkbookWriter {
 public:
  explicit WorkbookWriter(Workbook const& workbook) : m_Workbook(workbook) {}

  void Write(QString const& path) {
    Links root, book;
    QString sheets, names;
    for (int i = 0; i < static_cast<int>(m_Workbook.Sheets.size()); ++i) {
      Worksheet const& sheet = m_Workbook.Sheets[i];
      QString const id = book.Add("worksheet", Format(u"worksheets/sheet{0}.xml", i + 1));
      sheets += Format(u"<sheet name=\"{0}\" sheetId=\"{1}\" r:id=\"{2}\"/>", Escaped(sheet.Name), i + 1, id);
      names += HeadingRows(sheet, i);
      WriteSheet(sheet, i + 1);
    }
    book.Add("styles", QStringLiteral("styles.xml"));
    book.Add("sharedStrings", QStringLiteral("sharedStrings.xml"));
    if (!names.isEmpty()) names = "<definedNames>" + names + "</definedNames>";
    AddPart("xl/workbook.xml", "spreadsheetml.sheet.main",
            Format(u"<workbook xmlns=\"" OFFICE
                   "spreadsheetml/2006/main\" xmlns:r=\"{0}\"><sheets>{1}</sheets>{2}</workbook>",
                   Relationships, sheets, names));
    AddLinks("xl/_rels/workbook.xml.rels", book);
    AddPart("xl/styles.xml", "spreadsheetml.styles", WriteStyles(m_Workbook.Formats));
    AddPart("xl/sharedStrings.xml", "spreadsheetml.sharedStrings",
            Format(u"<sst xmlns=\"" OFFICE "spreadsheetml/2006/main\" uniqueCount=\"{0}\">{1}</sst>", m_Texts.size(),
                   m_TextXml));
    WriteProperties();

    root.Add("officeDocument", QStringLiteral("xl/workbook.xml"));
    root.Add("extended-properties", QStringLiteral("docProps/app.xml"));
    root.Xml += QStringLiteral("<Relationship Id=\"core\" Type=\"" OFFICE
                               "package/2006/relationships/metadata/core-properties\" Target=\"docProps/core.xml\"/>");
    AddLinks("_rels/.rels", root);
    ZipWriter archive;
    archive.Add(
        "[Content_Types].xml",
        Encoded(Format(
            u"<Types xmlns=\"" OFFICE "package/2006/content-types\">"
            u"<Default Extension=\"rels\" ContentType=\"application/vnd.openxmlformats-package.relationships+xml\"/>"
            u"<Default Extension=\"png\" ContentType=\"image/png\"/><Default Extension=\"jpeg\" "
            u"ContentType=\"image/jpeg\"/>"
            u"{0}</Types>",
            m_ContentTypes)));
    for (auto const& [name, content] : m_Parts) archive.Add(name, content);
    archive.Write(path);
  }

 private:
  struct Links {
    QString Xml;
    int Count = 0;
    QString Add(char const* type, QString const& target) {
      QString const id = Format(u"rId{0}", ++Count);
      Xml += Format(u"<Relationship Id=\"{0}\" Type=\"{1}/{2}\" Target=\"{3}\"/>", id, Relationships, type, target);
      return id;
    }
  };

  static QByteArray Encoded(QString const& xml) {
    return "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>\n" + xml.toUtf8();
  }
  void Add(QString const& name, QString const& xml) { m_Parts.emplace_back(name, Encoded(xml)); }
  void AddLinks(QString const& name, Links const& links) {
    Add(name, Format(u"<Relationships xmlns=\"" OFFICE "package/2006/relationships\">{0}</Relationships>", links.Xml));
  }
  void AddPart(QString const& name, char const* type, QString const& xml) {
    m_ContentTypes +=
        Format(u"<Override PartName=\"/{0}\" ContentType=\"application/vnd.openxmlformats-officedocument.{1}+xml\"/>",
               name, type);
    Add(name, xml);
  }

  static QString HeadingRows(Worksheet const& sheet, int index) {
    auto const first = std::ranges::find_if(sheet.Rows, &Row::RepeatsOnPages);
    if (first == sheet.Rows.end()) return {};
    auto const last = std::find_if_not(first, sheet.Rows.end(), std::mem_fn(&Row::RepeatsOnPages));
    QString name = sheet.Name;
    return Format(u"<definedName name=\"_xlnm.Print_Titles\" localSheetId=\"{0}\">'{1}'!${2}:${3}</definedName>", index,
                  Escaped(name.replace("'", "''")), first - sheet.Rows.begin() + 1, last - sheet.Rows.begin());
  }

  qsizetype TextIndex(QString const& text) {
    auto const found = m_Texts.constFind(text);
    if (found != m_Texts.cend()) return *found;
    m_TextXml += "<si><t xml:space=\"preserve\">" + Escaped(text.left(MaxTextLength)) + "</t></si>";
    return *m_Texts.insert(text, m_Texts.size());
  }

  QString CellXml(Cell const& cell, int row, int column) {
    QString const start = Format(u"<c r=\"{0}\" s=\"{1}\"", CellName(row, column), cell.Format);
    if (IsEmpty(cell.Value) || IsPicture(cell.Value)) return start + "/>";
    if (auto const* number = std::get_if<double>(&cell.Value); number && std::isfinite(*number))
      return start + Format(u"><v>{0}</v></c>", *number);
    if (auto const* flag = std::get_if<bool>(&cell.Value))
      return start + Format(u" t=\"b\"><v>{0}</v></c>", *flag ? 1 : 0);
    if (auto const* error = std::get_if<CellError>(&cell.Value))
      return start + Format(u" t=\"e\"><v>{0}</v></c>", Escaped(error->Text));
    return start + Format(u" t=\"s\"><v>{0}</v></c>", TextIndex(CellText(cell.Value)));
  }

  void WriteSheet(Worksheet const& sheet, int number) {
    QString columns, rows, merges, breaks;
    int mergeCount = 0, breakCount = 0, lastColumn = 0;
    for (int i = 0; i < static_cast<int>(sheet.ColumnWidths.size()); ++i) {
      double const width = sheet.ColumnWidths[i];
      columns += Format(u"<col min=\"{0}\" max=\"{0}\" width=\"{1}\" customWidth=\"1\"{2}/>", i + 1,
                        ColumnDigits(width), width > 0 ? "" : " hidden=\"1\"");
    }
    for (int i = 0; i < static_cast<int>(sheet.Rows.size()); ++i) {
      Row const& row = sheet.Rows[i];
      rows += Format(u"<row r=\"{0}\" ht=\"{1}\" customHeight=\"1\"{2}>", i + 1, row.Height,
                     row.IsHidden ? " hidden=\"1\"" : "");
      for (int column = 0; column < static_cast<int>(row.Cells.size()); ++column) {
        Cell const& cell = row.Cells[column];
        rows += CellXml(cell, i, column);
        if (cell.RowSpan == 1 && cell.ColumnSpan == 1) continue;
        merges += Format(u"<mergeCell ref=\"{0}:{1}\"/>", CellName(i, column),
                         CellName(i + cell.RowSpan - 1, column + cell.ColumnSpan - 1));
        ++mergeCount;
      }
      rows += "</row>";
      lastColumn = std::max(lastColumn, static_cast<int>(row.Cells.size()) - 1);
      if (!row.BreaksBefore || i == 0) continue;
      breaks += Format(u"<brk id=\"{0}\" max=\"16383\" man=\"1\"/>", i);
      ++breakCount;
    }
    if (!columns.isEmpty()) columns = "<cols>" + columns + "</cols>";
    if (mergeCount) merges = Format(u"<mergeCells count=\"{0}\">{1}</mergeCells>", mergeCount, merges);
    if (breakCount)
      breaks = Format(u"<rowBreaks count=\"{0}\" manualBreakCount=\"{0}\">{1}</rowBreaks>", breakCount, breaks);

    QString const drawing = WriteDrawing(sheet, number);
    AddPart(
        Format(u"xl/worksheets/sheet{0}.xml", number), "spreadsheetml.worksheet",
        Format(
            u"<worksheet xmlns=\"" OFFICE "spreadsheetml/2006/main\" xmlns:r=\"{0}\">"
            u"<sheetPr><pageSetUpPr fitToPage=\"{1}\"/></sheetPr>"
            u"<sheetViews><sheetView workbookViewId=\"0\" showGridLines=\"{2}\"/></sheetViews>"
            u"<sheetFormatPr defaultRowHeight=\"{3}\"/>{4}<sheetData>{5}</sheetData>{6}{7}{8}"
            // Values are texts in the user's unit: no warning marks for them.
            u"<ignoredErrors><ignoredError sqref=\"A1:{9}\" numberStoredAsText=\"1\"/></ignoredErrors>{10}</worksheet>",
            Relationships, sheet.Page.Scale == 1 ? 1 : 0, sheet.ShowsGridLines ? 1 : 0, sheet.DefaultRowHeight, columns,
            rows, merges, PageXml(sheet.Page), breaks,
            CellName(std::max<int>(static_cast<int>(sheet.Rows.size()) - 1, 0), lastColumn), drawing));
  }

  // Column widths count digits of seven pixels.
  static double ColumnDigits(double points) { return points / 0.75 / 7; }

  static QString PageXml(PageSetup const& page) {
    QString text = Format(
        u"<printOptions horizontalCentered=\"{0}\"/><pageMargins left=\"{1}\" right=\"{2}\" top=\"{3}\" "
        u"bottom=\"{4}\" header=\"{5}\" footer=\"{6}\"/>",
        page.IsCentered ? 1 : 0, page.Left / PointsPerInch, page.Right / PointsPerInch, page.Top / PointsPerInch,
        page.Bottom / PointsPerInch, page.Header / PointsPerInch, page.Footer / PointsPerInch);
    text += Format(u"<pageSetup paperSize=\"{0}\" scale=\"{1:F0}\" fitToHeight=\"0\" orientation=\"{2}\"/>", page.Paper,
                   page.Scale * 100, page.IsLandscape ? "landscape" : "portrait");
    if (page.HeaderText.isEmpty() && page.FooterText.isEmpty()) return text;
    return text + Format(u"<headerFooter><oddHeader>{0}</oddHeader><oddFooter>{1}</oddFooter></headerFooter>",
                         Escaped(page.HeaderText), Escaped(page.FooterText));
  }

  // The sheet's pictures; gives the element by which the sheet refers to them.
  QString WriteDrawing(Worksheet const& sheet, int number) {
    Links links, sheetLinks;
    QString anchors;
    QHash<QString, QString> ids;
    for (int row = 0; row < static_cast<int>(sheet.Rows.size()); ++row) {
      for (auto const& [picture, area] : PicturesOf(m_Workbook, sheet, row)) {
        QString const file = MediaFile(*picture);
        if (!ids.contains(file)) ids[file] = links.Add("image", "../media/" + file);
        anchors += AnchorXml(sheet, row, area, ids[file]);
      }
    }
    if (anchors.isEmpty()) return {};
    AddPart(Format(u"xl/drawings/drawing{0}.xml", number), "drawing",
            Format(u"<xdr:wsDr xmlns:xdr=\"" OFFICE "drawingml/2006/spreadsheetDrawing\" xmlns:a=\"" OFFICE
                   "drawingml/2006/main\" xmlns:r=\"{0}\">{1}</xdr:wsDr>",
                   Relationships, anchors));
    AddLinks(Format(u"xl/drawings/_rels/drawing{0}.xml.rels", number), links);
    QString const id = sheetLinks.Add("drawing", Format(u"../drawings/drawing{0}.xml", number));
    AddLinks(Format(u"xl/worksheets/_rels/sheet{0}.xml.rels", number), sheetLinks);
    return Format(u"<drawing r:id=\"{0}\"/>", id);
  }

  QString MediaFile(ReportImage const& picture) {
    auto const found = m_Media.constFind(picture.Encode());
    if (found != m_Media.cend()) return *found;
    QString const file =
        Format(u"image{0}.{1}", m_Media.size() + 1, picture.RawFormat() == ReportImageFormat::Png ? "png" : "jpeg");
    m_Parts.emplace_back("xl/media/" + file, picture.Encode());
    return *m_Media.insert(picture.Encode(), file);
  }

  // An offset must lie inside the cell that it starts from.
  QString AnchorXml(Worksheet const& sheet, int row, QRectF const& area, QString const& id) {
    double x = area.x(), y = area.y();
    int column = 0;
    while (x >= sheet.ColumnWidth(column) && column < 255) x -= sheet.ColumnWidth(column++);
    while (row + 1 < static_cast<int>(sheet.Rows.size()) && y >= RowHeight(sheet.Rows[row]))
      y -= RowHeight(sheet.Rows[row++]);
    auto const emu = [](double points) { return std::llround(points * EmuPerPoint); };
    return Format(
        u"<xdr:oneCellAnchor><xdr:from><xdr:col>{0}</xdr:col><xdr:colOff>{1}</xdr:colOff><xdr:row>{2}</xdr:row>"
        u"<xdr:rowOff>{3}</xdr:rowOff></xdr:from><xdr:ext cx=\"{4}\" cy=\"{5}\"/><xdr:pic><xdr:nvPicPr>"
        u"<xdr:cNvPr id=\"{6}\" name=\"Picture {6}\"/><xdr:cNvPicPr><a:picLocks noChangeAspect=\"1\"/></xdr:cNvPicPr>"
        u"</xdr:nvPicPr><xdr:blipFill><a:blip r:embed=\"{7}\"/><a:stretch><a:fillRect/></a:stretch></xdr:blipFill>"
        u"<xdr:spPr><a:xfrm><a:off x=\"0\" y=\"0\"/><a:ext cx=\"{4}\" cy=\"{5}\"/></a:xfrm>"
        u"<a:prstGeom prst=\"rect\"><a:avLst/></a:prstGeom></xdr:spPr></xdr:pic><xdr:clientData/></xdr:oneCellAnchor>",
        column, emu(x), row, emu(y), emu(area.width()), emu(area.height()), ++m_PictureCount, id);
  }

  void WriteProperties() {
    DocumentProperties const& properties = m_Workbook.Properties;
    AddPart(
        "docProps/app.xml", "extended-properties",
        Format(u"<Properties xmlns=\"" OFFICE "officeDocument/2006/extended-properties\"><Application>{0}</Application>"
               u"<Company>{1}</Company><HyperlinkBase>{2}</HyperlinkBase></Properties>",
               Escaped(properties.Application), Escaped(properties.Company), Escaped(properties.HyperlinkBase)));
    m_ContentTypes += QStringLiteral(
        "<Override PartName=\"/docProps/core.xml\" "
        "ContentType=\"application/vnd.openxmlformats-package.core-properties+xml\"/>");
    Add("docProps/core.xml",
        Format(u"<cp:coreProperties xmlns:cp=\"" OFFICE "package/2006/metadata/core-properties\" "
               u"xmlns:dc=\"http://purl.org/dc/elements/1.1/\" xmlns:dcterms=\"http://purl.org/dc/terms/\" "
               u"xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\"><dc:title>{0}</dc:title><dc:creator>{1}</"
               u"dc:creator>"
               u"<cp:keywords>{2}</cp:keywords><dcterms:created xsi:type=\"dcterms:W3CDTF\">{3}</dcterms:created>"
               u"</cp:coreProperties>",
               Escaped(properties.Title), Escaped(properties.Author), Escaped(properties.Keywords),
               properties.Created.toUTC().toString(Qt::ISODate)));
  }

  Workbook const& m_Workbook;
  std::vector<std::pair<QString, QByteArray>> m_Parts;
  QString m_ContentTypes, m_TextXml;
  QHash<QString, qsizetype> m_Texts;
  QHash<QByteArray, QString> m_Media;
  int m_PictureCount = 0;
};

}  // namespace

void Workbook::Save(QString const& path) const { WorkbookWriter(*this).Write(path); }

}  // namespace Kavrel::Orvo
