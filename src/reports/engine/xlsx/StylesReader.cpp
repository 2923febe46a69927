/*
 * Turns the styles and theme parts of a workbook file into cell formats, in the order of the
 * cellXfs entries, so that a cell's style number is an index into the result. The theme is read
 * first, because colours are resolved while the fonts, fills and borders are read. Those go into
 * lists, from which ReadFormat picks by index; this works because the format puts cellXfs after
 * them. All lists are members that fill up during a read, so each call of ReadStyles uses a new
 * reader.
 */
#include "reports/engine/xlsx/StylesReader.h"

#include <QRegularExpression>
#include <algorithm>
#include <cmath>
#include <set>

#include "platform/xml/XmlElement.h"
#include "reports/engine/xlsx/StylesWriter.h"
#include "reports/engine/xlsx/XmlReading.h"

namespace Kavrel::Orvo {
namespace {

// ReadColor looks colours up by position, so the order must stay. There are 64 entries, and a
// higher index keeps the caller's fallback.
constexpr QRgb Palette[] = {
    0x000000, 0xffffff, 0xff0000, 0x00ff00, 0x0000ff, 0xffff00, 0xff00ff, 0x00ffff, 0x000000, 0xffffff, 0xff0000,
    0x00ff00, 0x0000ff, 0xffff00, 0xff00ff, 0x00ffff, 0x800000, 0x008000, 0x000080, 0x808000, 0x800080, 0x008080,
    0xc0c0c0, 0x808080, 0x9999ff, 0x993366, 0xffffcc, 0xccffff, 0x660066, 0xff8080, 0x0066cc, 0xccccff, 0x000080,
    0xff00ff, 0xffff00, 0x00ffff, 0x800080, 0x800000, 0x008080, 0x0000ff, 0x00ccff, 0xccffff, 0xccffcc, 0xffff99,
    0x99ccff, 0xff99cc, 0xcc99ff, 0xffcc99, 0x3366ff, 0x33cccc, 0x99cc00, 0xffcc00, 0xff9900, 0xff6600, 0x666699,
    0x969696, 0x003366, 0x339966, 0x003300, 0x333300, 0x993300, 0x993366, 0x333399, 0x333333};

// Tints lighten towards white or darken towards black by the given share of the colour's lightness.
QRgb Tinted(QRgb color, double tint) {
  // A lightness of 0.4 becomes 0.7 with a tint of 0.5, as half of the way to white is added, and
  // 0.2 with a tint of -0.5.
  float hue, saturation, lightness;
  QColor(color).getHslF(&hue, &saturation, &lightness);
  double const changed = tint < 0 ? lightness * (1 + tint) : lightness + (1 - lightness) * tint;
  // Greys have no hue and getHslF reports -1 for them; 0 does as well, since their saturation is
  // 0.
  return QColor::fromHslF(std::max(hue, 0.f), saturation, static_cast<float>(std::clamp(changed, 0.0, 1.0))).rgb();
}

class StylesReader {
 public:
  std::vector<CellFormat> Read(QByteArray const& styles, QByteArray const& theme) {
    ReadTheme(theme);
    QXmlStreamReader xml = ReadXml(styles);
    // Without readable styles there is still one format, to which cells can fall back.
    if (!xml.readNextStartElement()) return {CellFormat()};
    EachChild(xml, [&](QStringView part) {
      if (part == u"numFmts")
        EachChild(xml, [&](QStringView) {
          // Only plain codes match: "0.00" gives 2 decimals, while "#,##0.00" or "0.0#" does not
          // match and is later taken for another number format.
          static QRegularExpression const decimals(QStringLiteral("^0\\.(0+)$"));
          QString const code = xml.attributes().value("formatCode").toString();
          int const id = xml.attributes().value("numFmtId").toInt();
          // A file may list the general format under a number of its own, which then counts as
          // plain too.
          if (code.compare("General", Qt::CaseInsensitive) == 0) m_PlainNumbers.insert(id);
          if (auto const match = decimals.match(code); match.hasMatch())
            m_Decimals[id] = static_cast<int>(match.capturedLength(1));
        });
      else if (part == u"fonts")
        EachChild(xml, [&](QStringView) { m_Fonts.push_back(ReadFont(xml)); });
      else if (part == u"fills")
        EachChild(xml, [&](QStringView) { m_Fills.push_back(ReadFill(xml)); });
      else if (part == u"borders")
        EachChild(xml, [&](QStringView) { m_Borders.push_back(ReadBorders(xml)); });
      else if (part == u"cellXfs")
        EachChild(xml, [&](QStringView) { m_Formats.push_back(ReadFormat(xml)); });
    });
    // Together with the early return above this keeps the result from being empty, so index 0 can
    // be relied on.
    if (m_Formats.empty()) m_Formats.emplace_back();
    return std::move(m_Formats);
  }

 private:
  void ReadTheme(QByteArray const& theme) {
    // The colour scheme lies deeper in the theme, so the reader runs forward until it meets it.
    // Without one the list stays empty and theme colours take the fallback.
    QXmlStreamReader xml = ReadXml(theme);
    while (!xml.atEnd() && xml.name() != u"clrScheme") xml.readNext();
    if (xml.atEnd()) return;
    EachChild(xml, [&](QStringView) {
      // The outer elements are the slots of the scheme, the inner one holds the slot's colour. A
      // system colour has a name in "val" and its last known value in "lastClr".
      EachChild(xml, [&](QStringView kind) {
        auto const value = xml.attributes().value(kind == u"sysClr" ? "lastClr" : "val");
        m_Theme.push_back(value.toUInt(nullptr, 16));
      });
    });
    // Cells number light before dark, the theme lists dark before light.
    if (m_Theme.size() >= 4) std::swap(m_Theme[0], m_Theme[1]), std::swap(m_Theme[2], m_Theme[3]);
  }

  // Takes the first of rgb, theme and indexed that is present. An index outside its list leaves
  // the fallback in place, and the tint is then applied to whichever colour came out.
  QRgb ReadColor(QXmlStreamReader const& xml, QRgb otherwise) const {
    auto const attributes = xml.attributes();
    QRgb color = otherwise;
    if (attributes.hasAttribute("rgb")) {
      color = attributes.value("rgb").toUInt(nullptr, 16);
    } else if (attributes.hasAttribute("theme")) {
      auto const index = attributes.value("theme").toUInt();
      if (index < m_Theme.size()) color = m_Theme[index];
    } else if (attributes.hasAttribute("indexed")) {
      auto const index = attributes.value("indexed").toUInt();
      if (index < std::size(Palette)) color = Palette[index];  // 64 and 65 are the system's own two
    }
    double const tint = NumberAttribute(xml, "tint");
    // Forces the colour opaque: theme and palette colours have no alpha, and one given in "rgb" is
    // dropped.
    return 0xff000000 | (tint == 0 ? color : Tinted(color, tint));
  }

  // Starts from the default font, so whatever the element leaves out keeps its default. A bare "b"
  // or "i" element switches the property on, hence the true as default for the flag.
  CellFont ReadFont(QXmlStreamReader& xml) const {
    CellFont font;
    EachChild(xml, [&](QStringView part) {
      if (part == u"name")
        font.Family = xml.attributes().value("val").toString();
      else if (part == u"sz")
        font.Size = std::clamp(NumberAttribute(xml, "val", font.Size), 1.0, 409.0);
      else if (part == u"b")
        font.IsBold = FlagAttribute(xml, "val", true);
      else if (part == u"i")
        font.IsItalic = FlagAttribute(xml, "val", true);
      else if (part == u"u")
        font.IsUnderlined = xml.attributes().value("val") != u"none";
      else if (part == u"color")
        font.Color = ReadColor(xml, font.Color);
    });
    return font;
  }

  // Only solid fills give a colour, and that is the foreground one. Other patterns yield an empty
  // entry, which must still go into the list, or the fill numbers after it would shift.
  std::optional<QRgb> ReadFill(QXmlStreamReader& xml) const {
    std::optional<QRgb> fill;
    EachChild(xml, [&](QStringView part) {
      if (part != u"patternFill" || xml.attributes().value("patternType") != u"solid") return;
      EachChild(xml, [&](QStringView color) {
        if (color == u"fgColor") fill = ReadColor(xml, 0xffffff);
      });
    });
    return fill;
  }

  struct Borders {
    Border Left, Right, Top, Bottom;
  };
  Borders ReadBorders(QXmlStreamReader& xml) const {
    Borders borders;
    EachChild(xml, [&](QStringView side) {
      Border* const border = side == u"left"     ? &borders.Left
                             : side == u"right"  ? &borders.Right
                             : side == u"top"    ? &borders.Top
                             : side == u"bottom" ? &borders.Bottom
                                                 : nullptr;
      // Sides without a counterpart in Borders, such as the diagonal, are passed over.
      if (!border) return;
      border->Style = LineStyleByName(xml.attributes().value("style"));
      EachChild(xml, [&](QStringView) { border->Color = ReadColor(xml, border->Color); });
    });
    return borders;
  }

  // Number format 2 gives two decimals. One that is neither plain nor a matched decimal code, such
  // as a date, sets HasOtherNumberFormat, on which the workbook reader refuses numbers. The text
  // format is among the plain ones, so it only sets IsText.
  CellFormat ReadFormat(QXmlStreamReader& xml) const {
    CellFormat format;
    int const number = xml.attributes().value("numFmtId").toInt();
    format.IsText = number == TextFormat;
    format.Decimals = m_Decimals.value(number, -1);
    format.HasOtherNumberFormat = format.Decimals < 0 && !m_PlainNumbers.contains(number);
    // A missing attribute reads as 0 and picks the first entry; a number past the end of the list
    // leaves the format's default.
    auto const pick = [&](char const* name, auto const& list, auto const& apply) {
      auto const index = xml.attributes().value(name).toUInt();
      if (index < list.size()) apply(list[index]);
    };
    pick("fontId", m_Fonts, [&](CellFont const& font) { format.Font = font; });
    pick("fillId", m_Fills, [&](std::optional<QRgb> fill) { format.Fill = fill; });
    pick("borderId", m_Borders, [&](Borders const& borders) {
      format.Left = borders.Left, format.Right = borders.Right;
      format.Top = borders.Top, format.Bottom = borders.Bottom;
    });
    // Moves the reader on from the xf element, so its attributes must have been read by now.
    EachChild(xml, [&](QStringView part) {
      if (part != u"alignment") return;
      auto const horizontal = xml.attributes().value("horizontal"), vertical = xml.attributes().value("vertical");
      // Justified text is treated as left-aligned, centring across columns as plain centring;
      // values not named here become General.
      format.Horizontal = horizontal == u"left" || horizontal == u"justify"              ? HorizontalAlignment::Left
                          : horizontal == u"center" || horizontal == u"centerContinuous" ? HorizontalAlignment::Center
                          : horizontal == u"right"                                       ? HorizontalAlignment::Right
                                                                                         : HorizontalAlignment::General;
      format.Vertical = vertical == u"top" || vertical == u"justify" ? VerticalAlignment::Top
                        : vertical == u"center"                      ? VerticalAlignment::Center
                                                                     : VerticalAlignment::Bottom;
      format.Wraps = FlagAttribute(xml, "wrapText");
      format.ShrinksToFit = FlagAttribute(xml, "shrinkToFit");
      format.Indent = static_cast<int>(NumberAttribute(xml, "indent"));
    });
    return format;
  }

  std::vector<QRgb> m_Theme;
  std::set<int> m_PlainNumbers{0, 1, TextFormat};  // general, whole, text
  // Number format 2 is known without being listed; codes from the file are added or replace it.
  QHash<int, int> m_Decimals{{2, 2}};
  std::vector<CellFont> m_Fonts;
  std::vector<std::optional<QRgb>> m_Fills;
  std::vector<Borders> m_Borders;
  std::vector<CellFormat> m_Formats;
};

}  // namespace

std::vector<CellFormat> ReadStyles(QByteArray const& styles, QByteArray const& theme) {
  return StylesReader().Read(styles, theme);
}

}  // namespace Kavrel::Orvo
