/*
 * Builds the styles part of a workbook from its cell formats and prepares text for XML.
 * WriteStyles turns the font, fill and borders of each format into XML text, and a StyleList keeps
 * every distinct text once and gives its index. Each format then becomes one xf entry made of
 * these indices, in the order of the given list, so that a cell's format index stays valid in the
 * file. The lists get their fixed first entries before any format is looked at.
 */
#include "reports/engine/xlsx/StylesWriter.h"

#include <QRegularExpression>
#include <algorithm>

#include "reports/engine/xlsx/PartsWriter.h"

namespace Kavrel::Orvo {
namespace {

// The distinct texts of one kind of style, in the order of their first use.
class StyleList {
 public:
  // Styles are equal when their texts are, so the functions below must give the same text for the
  // same style. A new text goes to the end, and indices given out earlier stay valid.
  qsizetype IndexOf(QString const& style) {
    qsizetype const index = m_Styles.indexOf(style);
    if (index >= 0) return index;
    m_Styles.push_back(style);
    return m_Styles.size() - 1;
  }
  QString ToXml(QStringView name) const {
    return Format(uR"(<{0} count="{1}">{2}</{0}>)", name, m_Styles.size(), m_Styles.join(QString()));
  }

 private:
  QStringList m_Styles;
};

// Eight digits with the alpha first, always opaque: 0x336699 becomes "FF336699".
QString Hex(QRgb color) { return Format(u"{0:X8}", color | 0xff000000); }

QString FontXml(CellFont const& font) {
  return Format(uR"(<font>{0}{1}{2}<sz val="{3}"/><color rgb="{4}"/><name val="{5}"/><family val="2"/></font>)",
                font.IsBold ? "<b/>" : "", font.IsItalic ? "<i/>" : "", font.IsUnderlined ? "<u/>" : "", font.Size,
                Hex(font.Color), Escaped(font.Family));
}

// The text for no fill is the one WriteStyles puts in first, so unfilled formats get index 0.
QString FillXml(std::optional<QRgb> fill) {
  if (!fill) return R"(<fill><patternFill patternType="none"/></fill>)";
  return Format(
      uR"(<fill><patternFill patternType="solid"><fgColor rgb="{0}"/><bgColor rgb="{0}"/></patternFill></fill>)",
      Hex(*fill));
}

// Sides without a line still get an empty element. The order left, right, top, bottom, diagonal is
// laid down by the file format.
QString BordersXml(CellFormat const& format) {
  auto const side = [](QStringView name, Border const& border) {
    if (border.Style == LineStyle::None) return Format(u"<{0}/>", name);
    return Format(uR"(<{0} style="{1}"><color rgb="{2}"/></{0}>)", name, LineStyleName(border.Style),
                  Hex(border.Color));
  };
  return "<border>" + side(u"left", format.Left) + side(u"right", format.Right) + side(u"top", format.Top) +
         side(u"bottom", format.Bottom) + "<diagonal/></border>";
}

QString AlignmentXml(CellFormat const& format) {
  // Both arrays are indexed by the value of the enumerator and must follow the order of their
  // enums.
  static constexpr char const* Horizontal[] = {"general", "left", "center", "right"};
  static constexpr char const* Vertical[] = {"top", "center", "bottom"};
  return Format(uR"(<alignment horizontal="{0}" vertical="{1}" wrapText="{2}" shrinkToFit="{3}" indent="{4}"/>)",
                Horizontal[static_cast<int>(format.Horizontal)], Vertical[static_cast<int>(format.Vertical)],
                format.Wraps ? 1 : 0, format.ShrinksToFit ? 1 : 0, format.Indent);
}

constexpr QStringView FormatXml =
    uR"(<xf numFmtId="{0}" fontId="{1}" fillId="{2}" borderId="{3}" xfId="0" applyNumberFormat="1"
 applyFont="1" applyFill="1" applyBorder="1" applyAlignment="1">{4}</xf>)";

// The numbers of the formats "0.0", "0.00" and so on; lower ones are taken.
constexpr int FirstNumberFormat = 164;

// The number formats are argument 6 but stand first, since the file format wants them before the
// fonts.
constexpr QStringView StylesXml =
    uR"(<styleSheet xmlns="{0}spreadsheetml/2006/main">{6}{1}{2}{3}
<cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs>
<cellXfs count="{4}">{5}</cellXfs>
<cellStyles count="1"><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles></styleSheet>)";

}  // namespace

QString Escaped(QString const& text) {
  QString result;
  result.reserve(text.size());
  for (qsizetype i = 0; i < text.size(); ++i) {
    QChar const c = text[i];
    // A proper surrogate pair is kept whole. A lone half, U+FFFE and U+FFFF become the replacement
    // character, and control characters other than newline and tab are dropped, because XML allows
    // none of these.
    if (c.isHighSurrogate() && i + 1 < text.size() && text[i + 1].isLowSurrogate())
      result += c, result += text[++i];
    else if (c.isSurrogate() || c.unicode() >= 0xfffe)
      result += QChar::ReplacementCharacter;
    else if (c.unicode() >= 0x20 || c == u'\n' || c == u'\t')
      result += c;
  }
  // "_x0041_" would be read as a character of that number.
  static QRegularExpression const coded(QStringLiteral("_(?=x[0-9A-Fa-f]{4}_)"));
  return result.replace(coded, QStringLiteral("_x005F_")).toHtmlEscaped();
}

QString WriteStyles(std::vector<CellFormat> const& formats) {
  StyleList fonts, fills, borders;
  fonts.IndexOf(FontXml(CellFont()));  // the first font's digits are the measure of column widths: Arial's are known
  fills.IndexOf(FillXml({}));
  fills.IndexOf(R"(<fill><patternFill patternType="gray125"/></fill>)");  // the second is always this one
  QString cells, numbers;
  // All of these formats are written, used or not, so a number follows from the decimals alone: 2
  // decimals are number 166 with the code "0.00".
  for (int decimals = 1; decimals <= MaxDecimals; ++decimals) {
    numbers +=
        Format(uR"(<numFmt numFmtId="{0}" formatCode="0.{1}"/>)", FirstNumberFormat + decimals, QString(decimals, '0'));
  }
  numbers = Format(uR"(<numFmts count="{0}">{1}</numFmts>)", MaxDecimals, numbers);
  for (CellFormat const& format : formats) {
    // Text wins over decimals. Zero or unset decimals give 0, the general format.
    int const number = format.IsText ? TextFormat : format.Decimals > 0 ? FirstNumberFormat + format.Decimals : 0;
    // The compiler may evaluate these IndexOf calls in any order; that is harmless, as each works
    // on a list of its own.
    cells += Format(FormatXml, number, fonts.IndexOf(FontXml(format.Font)), fills.IndexOf(FillXml(format.Fill)),
                    borders.IndexOf(BordersXml(format)), AlignmentXml(format));
  }
  return Format(StylesXml, OFFICE_FORMATS, fonts.ToXml(u"fonts"), fills.ToXml(u"fills"), borders.ToXml(u"borders"),
                formats.size(), cells, numbers);
}

}  // namespace Kavrel::Orvo
