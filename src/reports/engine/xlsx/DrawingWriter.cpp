/*
 * Turns the pictures of a sheet into a drawing part with one anchor for each picture, and returns
 * the element by which the sheet refers to it. Write walks the rows, gets a media file for each
 * picture, and hands the drawing, its links and the sheet's links to the PartsWriter. The file
 * names are kept in the object, so sheets written by the same DrawingWriter share files, while the
 * link ids hold for one drawing and start anew with each call.
 */
#include "reports/engine/xlsx/DrawingWriter.h"

#include <cmath>

#include "reports/engine/SheetGeometry.h"

namespace Kavrel::Orvo {
namespace {

constexpr double EmuPerPoint = 12700;

constexpr QStringView DrawingXml =
    uR"(<xdr:wsDr xmlns:xdr="{0}drawingml/2006/spreadsheetDrawing"
 xmlns:a="{0}drawingml/2006/main" xmlns:r="{0}officeDocument/2006/relationships">{1}</xdr:wsDr>)";

constexpr QStringView AnchorXml =
    uR"(<xdr:oneCellAnchor>
<xdr:from><xdr:col>{0}</xdr:col><xdr:colOff>{1}</xdr:colOff><xdr:row>{2}</xdr:row><xdr:rowOff>{3}</xdr:rowOff></xdr:from>
<xdr:ext cx="{4}" cy="{5}"/>
<xdr:pic>
<xdr:nvPicPr><xdr:cNvPr id="{6}" name="Picture {6}"/><xdr:cNvPicPr><a:picLocks noChangeAspect="1"/></xdr:cNvPicPr></xdr:nvPicPr>
<xdr:blipFill><a:blip r:embed="{7}"/><a:stretch><a:fillRect/></a:stretch></xdr:blipFill>
<xdr:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="{4}" cy="{5}"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></xdr:spPr>
</xdr:pic><xdr:clientData/></xdr:oneCellAnchor>)";

// An offset must lie inside the cell that it starts from.
QString Anchor(Worksheet const& sheet, int row, QRectF const& area, int number, QString const& link) {
  // x counts from the left edge of the sheet, y from the top of the given row. With columns of 50
  // points, x = 120 gives column 2 and a rest of 20 points, written as 254000.
  double x = area.x(), y = area.y();
  int column = 0;
  for (; column < std::ssize(sheet.ColumnWidths) && x >= sheet.ColumnWidth(column); ++column)
    x -= sheet.ColumnWidth(column);
  // Stops at the sheet's last row, whatever is left of y, so the anchor names a row that exists.
  for (; row + 1 < std::ssize(sheet.Rows) && y >= RowHeight(sheet.Rows[row]); ++row) y -= RowHeight(sheet.Rows[row]);
  auto const emu = [](double points) { return std::llround(points * EmuPerPoint); };
  return Format(AnchorXml, column, emu(x), row, emu(y), emu(area.width()), emu(area.height()), number, link);
}

}  // namespace

QString DrawingWriter::Write(Workbook const& workbook, Worksheet const& sheet, int number) {
  PartLinks links;
  QHash<QString, QString> linksByFile;
  QString anchors;
  int count = 0;
  for (int row = 0; row < std::ssize(sheet.Rows); ++row) {
    for (auto const& [picture, area] : PicturesOf(workbook, sheet, row)) {
      QString const file = MediaFile(*picture);
      // A picture that the drawing shows again keeps its link, but its anchor still gets a number
      // of its own.
      if (!linksByFile.contains(file))
        linksByFile[file] = links.Add("officeDocument/2006/relationships/image", "../media/" + file);
      anchors += Anchor(sheet, row, area, ++count, linksByFile[file]);
    }
  }
  if (count == 0) return {};
  QString const part = Format(u"drawings/drawing{0}.xml", number);
  m_Parts.Add("xl/" + part, "officedocument.drawing", Format(DrawingXml, OFFICE_FORMATS, anchors));
  m_Parts.AddLinks("xl/" + part, links);
  PartLinks sheetLinks;
  // The target counts from xl/worksheets, hence the step up to reach xl/drawings.
  QString const link = sheetLinks.Add("officeDocument/2006/relationships/drawing", "../" + part);
  m_Parts.AddLinks(Format(u"xl/worksheets/sheet{0}.xml", number), sheetLinks);
  return Format(uR"(<drawing r:id="{0}"/>)", link);
}

QString DrawingWriter::MediaFile(ReportImage const& picture) {
  // Equal bytes mean the same file, even when they come from different picture objects.
  auto const known = m_Files.constFind(picture.Encode());
  if (known != m_Files.cend()) return *known;
  // Both endings need a Default entry in the content types that PartsWriter::Write puts out; a new
  // format needs one there too.
  char const* const ending = picture.RawFormat() == ReportImageFormat::Png ? "png" : "jpeg";
  QString const file = Format(u"image{0}.{1}", m_Files.size() + 1, ending);
  m_Parts.AddPicture("xl/media/" + file, picture.Encode());
  return *m_Files.insert(picture.Encode(), file);
}

}  // namespace Kavrel::Orvo
