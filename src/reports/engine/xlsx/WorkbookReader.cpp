/*
 * Loads a workbook file as the template of a report. Read follows the links of xl/workbook.xml:
 * shared strings and styles come first, since cells refer to them by index, then the visible
 * sheets, then the rows to repeat on pages. ReadSheet goes through a sheet's XML once and keeps
 * merges, page breaks and the drawing for afterwards, because they work on the finished rows. What
 * a report cannot show, such as a formula, ends the load with a ReportError that names the place.
 * The sheet being read is held in m_Sheet, which the reading methods and the error messages share.
 */
#include <QDir>
#include <QRegularExpression>
#include <algorithm>
#include <cmath>
#include <map>
#include <ranges>

#include "platform/Zip.h"
#include "platform/xml/XmlElement.h"
#include "reports/engine/ReportError.h"
#include "reports/engine/Workbook.h"
#include "reports/engine/xlsx/StylesReader.h"
#include "reports/engine/xlsx/XmlReading.h"

namespace Kavrel::Orvo {
namespace {

// Limits on the size of a sheet. Content beyond them is refused, while empty leftovers are
// dropped.
constexpr int MaxRows = 100'000, MaxColumns = 256;
// 64 MiB, the most that Part lets the archive unpack for one part.
constexpr qint64 MaxPartSize = 64 << 20;
constexpr double PointsPerPixel = 0.75, PointsPerInch = 72, PointsPerEmu = 1 / 12700.0;

struct Place {
  int Row = -1, Column = -1;
};

// "$C$7" → row 6, column 2; -1 for a part that is missing.
Place ParsePlace(QStringView text) {
  // Letters are digits from 1 to 26, so "AB" is 1 * 26 + 2 = 28, which is column 27. Once a value
  // is far beyond the limits, further characters are ignored: it cannot overflow, yet still counts
  // as too large. Other characters, such as "$", are skipped.
  int row = 0, column = 0;
  for (QChar const c : text) {
    if (c >= u'A' && c <= u'Z' && column < MaxColumns * 26)
      column = column * 26 + c.unicode() - 'A' + 1;
    else if (c >= u'0' && c <= u'9' && row < MaxRows * 10)
      row = row * 10 + c.unicode() - '0';
  }
  return {row - 1, column - 1};
}

class WorkbookReader {
 public:
  WorkbookReader(QByteArray const& data, QString const& name) : m_Archive(data) { m_Workbook.Name = name; }

  Workbook Read() {
    QString const root = QStringLiteral("xl/workbook.xml");
    auto const links = Links(root);
    // The links come in no fixed order, which does not matter, as strings and styles do not depend
    // on each other. Both must be there before the first sheet is read.
    for (auto const& part : links) {
      if (part.endsWith("sharedStrings.xml")) ReadSharedStrings(part);
      if (part.endsWith("styles.xml")) m_Workbook.Formats = ReadStyles(Part(part), Part("xl/theme/theme1.xml"));
    }
    QStringList titles;  // the repeated rows by sheet
    QXmlStreamReader xml = ReadXml(Part(root));
    xml.readNextStartElement();
    std::vector<int> sheetNumbers;
    int number = 0;
    EachChild(xml, [&](QStringView part) {
      if (part == u"sheets") {
        EachChild(xml, [&](QStringView) {
          auto const attributes = xml.attributes();
          // Counts hidden sheets too, because localSheetId does. With a hidden second sheet of
          // three, sheetNumbers is {0, 2}, and a localSheetId of 2 leads to the second sheet
          // loaded.
          ++number;
          if (attributes.hasAttribute("state") && attributes.value("state") != u"visible") return;
          m_Sheet = &m_Workbook.Sheets.emplace_back();
          m_Sheet->Name = attributes.value("name").toString();
          sheetNumbers.push_back(number - 1);
          ReadSheet(links.value(attributes.value("r:id").toString()));
        });
      } else if (part == u"definedNames") {
        EachChild(xml, [&](QStringView) {
          if (xml.attributes().value("name") != u"_xlnm.Print_Titles") return;
          int const owner = xml.attributes().value("localSheetId").toInt();
          auto const sheet = std::ranges::find(sheetNumbers, owner);
          // Reading the text moves the reader past the element, so the attributes have to be taken
          // before.
          QString const text = xml.readElementText();
          // Titles of a hidden sheet find no owner and are ignored.
          if (sheet != sheetNumbers.end()) ReadHeadingRows(m_Workbook.Sheets[sheet - sheetNumbers.begin()], text);
        });
      }
    });
    if (xml.hasError() || m_Workbook.Sheets.empty()) Fail(QStringLiteral("this is no workbook"));
    // This has to wait until the last sheet is read, since ReadCell uses the decimals to turn
    // numbers into text.
    for (CellFormat& format : m_Workbook.Formats) format.Decimals = -1;  // the texts have them now
    return std::move(m_Workbook);
  }

 private:
  // Before the first visible sheet there is no m_Sheet, and the message names the workbook alone.
  [[noreturn]] void Fail(QString const& reason) const {
    throw ReportError(m_Workbook.Name + (m_Sheet ? ", sheet \"" + m_Sheet->Name + "\", " : QStringLiteral(": ")) +
                      reason);
  }
  [[noreturn]] void Fail(Place place, QString const& reason) const {
    Fail("cell " + CellName(place.Row, place.Column) + ": " + reason);
  }

  // A missing part reads as empty, so each caller decides what that means: ReadSheet fails, while
  // ReadDrawing and Links simply have nothing to read.
  QByteArray Part(QString const& name) const {
    return m_Archive.Contains(name) ? m_Archive.Read(name, MaxPartSize) : QByteArray();
  }

  // The parts that a part refers to, by the ids that are in its text.
  QHash<QString, QString> Links(QString const& part) const {
    qsizetype const slash = part.lastIndexOf('/');
    QString const folder = part.left(slash + 1);
    QHash<QString, QString> links;
    QXmlStreamReader xml = ReadXml(Part(folder + "_rels/" + part.mid(slash + 1) + ".rels"));
    if (!xml.readNextStartElement()) return links;
    EachChild(xml, [&](QStringView) {
      QString const target = xml.attributes().value("Target").toString();
      links[xml.attributes().value("Id").toString()] =
          target.startsWith('/') ? target.mid(1) : QDir::cleanPath(folder + target);
    });
    return links;
  }

  // Text is either directly in "t" or split into formatted runs "r", which hold a "t" of their
  // own. Other children, such as phonetic hints, are left out of the text.
  static QString ReadText(QXmlStreamReader& xml) {
    QString text;
    EachChild(xml, [&](QStringView part) {
      if (part == u"t")
        text += xml.readElementText();
      else if (part == u"r")
        text += ReadText(xml);
    });
    return text;
  }

  void ReadSharedStrings(QString const& part) {
    QXmlStreamReader xml = ReadXml(Part(part));
    // Every entry takes a place, even an empty one, because cells refer to their text by its
    // position.
    if (xml.readNextStartElement()) EachChild(xml, [&](QStringView) { m_Texts.push_back(ReadText(xml)); });
  }

  void ReadSheet(QString const& part) {
    QXmlStreamReader xml = ReadXml(Part(part));
    if (!xml.readNextStartElement()) Fail(QStringLiteral("the sheet is missing"));
    QString drawing;
    std::vector<int> breaks;
    std::vector<QString> merges;
    bool fitsPage = false;
    EachChild(xml, [&](QStringView name) {
      auto const attributes = xml.attributes();
      if (name == u"sheetPr") {
        EachChild(xml, [&](QStringView) { fitsPage |= FlagAttribute(xml, "fitToPage"); });
      } else if (name == u"sheetViews") {
        EachChild(xml, [&](QStringView) { m_Sheet->ShowsGridLines = FlagAttribute(xml, "showGridLines", true); });
      } else if (name == u"sheetFormatPr") {
        // The file format puts the defaults before the columns and rows, which fall back on them.
        m_Sheet->DefaultRowHeight = NumberAttribute(xml, "defaultRowHeight", m_Sheet->DefaultRowHeight);
        if (attributes.hasAttribute("defaultColWidth"))
          m_Sheet->DefaultColumnWidth = ColumnPoints(NumberAttribute(xml, "defaultColWidth"));
      } else if (name == u"cols") {
        EachChild(xml, [&](QStringView) { ReadColumns(xml); });
      } else if (name == u"sheetData") {
        ReadRows(xml);
      } else if (name == u"mergeCells") {
        EachChild(xml, [&](QStringView) { merges.push_back(xml.attributes().value("ref").toString()); });
      } else if (name == u"rowBreaks") {
        EachChild(xml, [&](QStringView) { breaks.push_back(static_cast<int>(NumberAttribute(xml, "id"))); });
      } else if (name == u"drawing") {
        drawing = attributes.value("r:id").toString();
      } else {
        ReadPageSetup(xml, name);
      }
    });
    if (xml.hasError()) Fail("the sheet is damaged: " + xml.errorString());
    // Set only after the pass, as the page setup comes later in the file than the fitToPage flag
    // and would overwrite it.
    if (fitsPage) m_Sheet->Page.Scale = 1;  // the file still contains the scale of the template itself
    // Merging may add rows at the end, so it precedes the breaks, which only count for rows that
    // exist.
    for (QString const& range : merges) Merge(range);
    // The file names the row above the break, counted from 1. As an index from 0 the same number
    // is the row below it: id 5 marks Rows[5], the sixth row.
    for (int const row : breaks)
      if (row >= 0 && row < static_cast<int>(m_Sheet->Rows.size())) m_Sheet->Rows[row].BreaksBefore = true;
    // Comes last, because the size of a picture can depend on the heights of the final rows.
    if (!drawing.isEmpty()) ReadDrawing(Links(part).value(drawing));
  }

  // Column widths count digits of seven pixels.
  static double ColumnPoints(double width) { return std::trunc((256 * width + 18) / 256 * 7) * PointsPerPixel; }

  void ReadColumns(QXmlStreamReader const& xml) {
    int const first = static_cast<int>(NumberAttribute(xml, "min")) - 1;
    // Both ends count from 1 and belong to the range: min 2 and max 3 set the indices 1 and 2.
    // Entries often run to the last column a spreadsheet can have, so the end is cut to the limit.
    int const last = std::min(static_cast<int>(NumberAttribute(xml, "max")), MaxColumns);
    if (first < 0 || first >= last) return;
    auto& widths = m_Sheet->ColumnWidths;
    // Columns that no entry has named so far get the default width, those in front of this range
    // included.
    if (static_cast<int>(widths.size()) < last) widths.resize(last, m_Sheet->DefaultColumnWidth);
    double const width = xml.attributes().hasAttribute("width") ? ColumnPoints(NumberAttribute(xml, "width"))
                                                                : m_Sheet->DefaultColumnWidth;
    // Hidden columns stay in the list with no width, so the column numbers of cells and pictures
    // keep their meaning.
    std::fill(widths.begin() + first, widths.begin() + last, FlagAttribute(xml, "hidden") ? 0 : width);
  }

  // The sheet ends with the last cell that shows something: office programs leave others behind, some even a million
  // rows further down.
  void ReadRows(QXmlStreamReader& xml) {
    // Kept by index until the size of the sheet is known, so gaps between rows cost nothing.
    std::map<int, Row> rows;
    std::size_t columns = 0;
    int next = 0, lastUsed = -1;
    EachChild(xml, [&](QStringView) {
      // A row without a number follows the one before. The clamp comes before the cast, as a
      // double too large for an int must not be converted; a row 0 ends up as -1 and is refused.
      int const index = static_cast<int>(std::clamp(NumberAttribute(xml, "r", next + 1), 0.0, 1e9)) - 1;
      if (index < 0) Fail(QStringLiteral("the sheet is damaged: rows count from 1"));
      next = index + 1;
      Row row;
      row.Height = NumberAttribute(xml, "ht", m_Sheet->DefaultRowHeight);
      row.HasFixedHeight = FlagAttribute(xml, "customHeight");
      row.IsHidden = FlagAttribute(xml, "hidden");
      // ReadCell moves this on, so that cells without a reference follow their neighbour.
      int column = 0;
      EachChild(xml, [&](QStringView) { ReadCell(xml, row, index, column); });
      // Searches from the right. If the second of three cells is the last that shows something,
      // the distance to the end is 2, the number of columns this row needs.
      auto const last = std::ranges::find_if(row.Cells | std::views::reverse, [&](auto& cell) { return Shows(cell); });
      if (last != row.Cells.rend()) {
        columns = std::max(columns, static_cast<std::size_t>(row.Cells.rend() - last));
        lastUsed = index;
      }
      // Past the limit, a row without visible content is dropped and one with content is an error.
      if (index < MaxRows)
        rows.insert_or_assign(index, std::move(row));
      else if (lastUsed == index)
        Fail({index, 0}, QStringLiteral("a report ends at row %1").arg(MaxRows));
    });
    m_Sheet->Rows.resize(lastUsed + 1);
    // Rows that the file skips keep this height; the others are replaced below.
    for (Row& row : m_Sheet->Rows) row.Height = m_Sheet->DefaultRowHeight;
    for (auto& [index, row] : rows) {
      // The map is sorted, so all that follow are leftovers too.
      if (index > lastUsed) break;
      // Cuts off cells to the right of the last used column of the whole sheet, but never
      // lengthens a row.
      row.Cells.resize(std::min(row.Cells.size(), columns));
      m_Sheet->Rows[index] = std::move(row);
    }
  }

  // An empty cell with a fill or a border shows something as well, so it extends the sheet.
  bool Shows(Cell const& cell) const {
    CellFormat const& format = m_Workbook.FormatOf(cell);
    Border const borders[] = {format.Left, format.Right, format.Top, format.Bottom};
    return !IsEmpty(cell.Value) || format.Fill ||
           std::ranges::any_of(borders, [](Border const& border) { return border.Style != LineStyle::None; });
  }

  void ReadCell(QXmlStreamReader& xml, Row& row, int rowIndex, int& column) {
    auto const attributes = xml.attributes();
    // "C7" sets column 2, and the increment below makes 3 the place of a next cell that has no
    // reference.
    if (attributes.hasAttribute("r")) column = ParsePlace(attributes.value("r")).Column;
    Place const place{rowIndex, column++};
    QString const type = attributes.value("t").toString();
    QString text;
    EachChild(xml, [&](QStringView part) {
      // Refused even when the file also holds the formula's last result.
      if (part == u"f") Fail(place, QStringLiteral("a report template has no formulas"));
      if (part == u"v") text = xml.readElementText();
      if (part == u"is") text = ReadText(xml);
    });
    if (place.Column < 0 || place.Column >= MaxColumns) {
      // Cells beyond the limit that have only a format are dropped without an error.
      if (text.isEmpty()) return;
      Fail({rowIndex, MaxColumns}, QStringLiteral("a report ends at column %1").arg(MaxColumns));
    }
    if (static_cast<int>(row.Cells.size()) <= place.Column) row.Cells.resize(place.Column + 1);
    Cell& cell = row.Cells[place.Column];
    auto const format = attributes.value("s").toUInt();
    // Set before the value, as the branch for numbers asks for the cell's format. An unknown
    // number falls back to the first format.
    cell.Format = format < m_Workbook.Formats.size() ? static_cast<int>(format) : 0;
    // The cell stays empty but keeps its format, which may have a fill or borders.
    if (text.isEmpty()) return;
    if (type == "s") {
      auto const index = text.toUInt();
      if (index >= m_Texts.size()) Fail(place, QStringLiteral("its text is missing"));
      cell.Value = m_Texts[index];
    } else if (type == "inlineStr" || type == "str" || type == "d") {
      cell.Value = text;
    } else if (type == "b") {
      cell.Value = text == "1";
    } else if (type == "e") {
      cell.Value = CellError{text};
    } else {
      // A date, say, is the number of its day.
      CellFormat const& shown = m_Workbook.FormatOf(cell);
      if (shown.HasOtherNumberFormat)
        Fail(place, QStringLiteral("dates, percentages and other formatted numbers must be written as text"));
      // A number with fixed decimals becomes text: 2.5 in the format "0.00" is stored as "2.50".
      // Without them it stays a number.
      if (shown.Decimals < 0)
        cell.Value = text.toDouble();
      else
        cell.Value = QString::number(text.toDouble(), 'f', shown.Decimals);
    }
  }

  void Merge(QString const& range) {
    auto const parts = range.split(':');
    // A range without a colon has one part, which then serves as both corners.
    Place const first = ParsePlace(parts.first()), last = ParsePlace(parts.last());
    if (first.Row < 0 || first.Column < 0 || last.Row < first.Row || last.Column < first.Column ||
        last.Row >= MaxRows || last.Column >= MaxColumns)
      Fail("merged cells " + range + " do not fit on a report");
    // A merge may reach below or to the right of the last used cell, so rows and cells are added
    // until all of it exists.
    while (static_cast<int>(m_Sheet->Rows.size()) <= last.Row)
      m_Sheet->Rows.emplace_back().Height = m_Sheet->DefaultRowHeight;
    for (int row = first.Row; row <= last.Row; ++row) {
      auto& cells = m_Sheet->Rows[row].Cells;
      if (static_cast<int>(cells.size()) <= last.Column) cells.resize(last.Column + 1);
      // Covers the whole range, then frees its first cell: for "B2:C3" the cell B2 spans two rows
      // and two columns, and the other three are covered.
      for (int column = first.Column; column <= last.Column; ++column) cells[column].IsCovered = true;
    }
    Cell& cell = m_Sheet->Rows[first.Row].Cells[first.Column];
    cell.IsCovered = false;
    cell.RowSpan = last.Row - first.Row + 1;
    cell.ColumnSpan = last.Column - first.Column + 1;
  }

  void ReadPageSetup(QXmlStreamReader& xml, QStringView name) {
    PageSetup& page = m_Sheet->Page;
    if (name == u"printOptions") {
      page.IsCentered = FlagAttribute(xml, "horizontalCentered");
    } else if (name == u"pageMargins") {
      // The file has inches, the page has points: 0.75 becomes 54. The present value goes in as
      // default, converted to inches, so a missing attribute leaves it as it was.
      auto const margin = [&](char const* side, double& value) {
        value = NumberAttribute(xml, side, value / PointsPerInch) * PointsPerInch;
      };
      margin("left", page.Left), margin("right", page.Right), margin("top", page.Top), margin("bottom", page.Bottom);
      margin("header", page.Header), margin("footer", page.Footer);
    } else if (name == u"pageSetup") {
      page.Paper = static_cast<int>(NumberAttribute(xml, "paperSize", 1));  // Letter, when it is not named
      page.IsLandscape = xml.attributes().value("orientation") == u"landscape";
      // The file gives percent: 85 becomes 0.85, and anything outside 10 to 400 is brought to the
      // nearer limit.
      page.Scale = std::clamp(NumberAttribute(xml, "scale", 100), 10.0, 400.0) / 100;
    } else if (name == u"headerFooter") {
      EachChild(xml, [&](QStringView part) {
        if (part == u"oddHeader")
          page.HeaderText = xml.readElementText();
        else if (part == u"oddFooter")
          page.FooterText = xml.readElementText();
      });
    }
  }

  // "Sheet1!$A:$B,Sheet1!$3:$4": the rows 3 and 4 repeat. Some programs leave out the "$".
  static void ReadHeadingRows(Worksheet& sheet, QString const& text) {
    // Digits must follow the "!" directly, or after a "$", so the column range of the example does
    // not match.
    static QRegularExpression const range(QStringLiteral("!\\$?(\\d+):\\$?(\\d+)"));
    auto const match = range.match(text);
    // Cut to the rows that exist. Without a match the captures are empty and read as 0, so no row
    // is marked.
    int const last = std::min(match.captured(2).toInt(), static_cast<int>(sheet.Rows.size()));
    for (int row = match.captured(1).toInt(); match.hasMatch() && row > 0 && row <= last; ++row)
      sheet.Rows[row - 1].RepeatsOnPages = true;
  }

  void ReadDrawing(QString const& part) {
    // The ids in a drawing belong to its own links, not to those of the sheet.
    auto const links = Links(part);
    QXmlStreamReader xml = ReadXml(Part(part));
    if (!xml.readNextStartElement()) return;
    EachChild(xml, [&](QStringView) { ReadAnchor(xml, links); });
  }

  // A cell, counted from 0 unlike in cell references, and an offset from its top left corner in
  // points.
  struct Corner {
    int Row = 0, Column = 0;
    double X = 0, Y = 0;
  };
  static Corner ReadCorner(QXmlStreamReader& xml) {
    Corner corner;
    EachChild(xml, [&](QStringView part) {
      double const number = xml.readElementText().toDouble();
      if (part == u"col")
        corner.Column = static_cast<int>(number);
      else if (part == u"row")
        corner.Row = static_cast<int>(number);
      else if (part == u"colOff")
        corner.X = number * PointsPerEmu;
      else if (part == u"rowOff")
        corner.Y = number * PointsPerEmu;
    });
    return corner;
  }

  // The part of a picture that its author left to be seen; the margins are shares of its size.
  static std::optional<ReportImage> Cropped(ReportImage const& picture, QMarginsF const& margins) {
    // With a width of 200 pixels and a share of 0.25 on the left and the right, the 100 pixels
    // from 50 on remain. The result is encoded anew from the pixels.
    QImage const whole = QImage::fromData(picture.Encode());
    QRectF const area(0, 0, whole.width(), whole.height());
    return ReportImage::From(
        whole.copy(area.adjusted(margins.left() * area.width(), margins.top() * area.height(),
                                 -margins.right() * area.width(), -margins.bottom() * area.height())
                       .toRect()));
  }

  // An anchor gives the picture's size either in "ext" or by a second corner "to"; width stays 0
  // in the second case and is worked out below.
  void ReadAnchor(QXmlStreamReader& xml, QHash<QString, QString> const& links) {
    Corner from, to;
    double width = 0, height = 0;
    QString picture;
    QMarginsF crop;
    EachChild(xml, [&](QStringView part) {
      if (part == u"from")
        from = ReadCorner(xml);
      else if (part == u"to")
        to = ReadCorner(xml);
      else if (part == u"ext")
        width = NumberAttribute(xml, "cx") * PointsPerEmu, height = NumberAttribute(xml, "cy") * PointsPerEmu;
      else if (part == u"pic")
        EachChild(xml, [&](QStringView piece) {
          if (piece != u"blipFill") return;
          EachChild(xml, [&](QStringView detail) {
            auto const share = [&](char const* side) {
              // The file counts thousandths of a percent: 25000 is a share of 0.25. Negative
              // values, which would add a margin around the picture, become 0.
              return std::clamp(NumberAttribute(xml, side) / 100'000, 0.0, 1.0);
            };
            if (detail == u"blip") picture = xml.attributes().value("r:embed").toString();
            if (detail == u"srcRect") crop = {share("l"), share("t"), share("r"), share("b")};
          });
        });
    });
    Place const place{from.Row, from.Column};
    // A picture that starts outside the limits is left out without an error.
    if (from.Row < 0 || from.Row >= MaxRows || from.Column < 0 || from.Column >= MaxColumns) return;
    auto image = ReportImage::From(Part(links.value(picture)));
    if (image && !crop.isNull()) image = Cropped(*image, crop);
    // An anchor without a picture, such as that of a chart, has no id to look up and so no image
    // data.
    if (!image) Fail(place, QStringLiteral("only pictures can be placed on a report"));
    // The offsets may give a negative start. From column 1 with offset 10 to column 3 with offset
    // 5 is -5, and two columns of 50 points make it 95.
    if (width <= 0) {
      width = to.X - from.X, height = to.Y - from.Y;
      for (int column = from.Column; column < std::min(to.Column, MaxColumns); ++column)
        width += m_Sheet->ColumnWidth(column);
      for (int row = from.Row; row < std::min(to.Row, MaxRows); ++row)
        height += row < static_cast<int>(m_Sheet->Rows.size()) ? m_Sheet->Rows[row].Height : m_Sheet->DefaultRowHeight;
    }
    // A picture may start below the last used row, and its row must exist to hold it.
    while (static_cast<int>(m_Sheet->Rows.size()) <= from.Row)
      m_Sheet->Rows.emplace_back().Height = m_Sheet->DefaultRowHeight;
    m_Sheet->Rows[from.Row].Pictures.push_back({*image, from.Column, from.X, from.Y, width, height});
  }

  ZipReader m_Archive;
  Workbook m_Workbook;
  // Points into the workbook's sheets and is set anew for each visible sheet.
  Worksheet* m_Sheet = nullptr;
  std::vector<QString> m_Texts;
};

}  // namespace

// Fail puts the name of the workbook into its own messages; errors of the archive and of the XML
// lack it, so they are turned into a ReportError with the name in front.
Workbook Workbook::Load(QByteArray const& data, QString const& name) {
  try {
    return WorkbookReader(data, name).Read();
  } catch (FileError const& error) {
    throw ReportError(name + ": " + QString::fromUtf8(error.what()));
  } catch (XmlError const& error) {
    throw ReportError(name + ": " + QString::fromUtf8(error.what()));
  }
}

}  // namespace Kavrel::Orvo
