#pragma once

#include <QByteArray>
#include <QHash>
#include <QString>
#include <vector>

namespace Kavrel::Orvo {

// Kerning of neighbours by MakeHash(left glyph, right glyph), in font units.
using TKerningTable = QHash<quint32, int>;

struct PdfRectangle {
  int x1 = 0, y1 = 0, x2 = 0, y2 = 0;
  // In thousandths of an em, with blanks between.
  QString GetBBox(int unitsPerEm) const;
};

// One TrueType font: its names, metrics, characters and kerning. Throws ReportError for data that is no such font;
// every offset of the file is checked against its length.
class PdfTrueTypeData {
 public:
  // The bits by which a PDF describes a font.
  enum FontFlag {
    FixedPitch = 1,
    Serif = 2,
    Symbolic = 4,
    Script = 8,
    Nonsymbolic = 0x20,
    Italic = 0x40,
    ForceBold = 0x40000
  };

  // The fonts of a file: one, or the members of a collection. They share its bytes.
  static std::vector<PdfTrueTypeData> GetCollection(QByteArray const& fontData);

  // 0 when the font lacks the character.
  int GlyphOf(char32_t character) const { return m_CMap.value(character); }
  // The whole file.
  QByteArray const& Bytes() const { return m_FontData; }
  // Empty when the font has no such table.
  QByteArrayView Table(char const* name) const;

  QString FamilyName, PostcriptName, UniqueFontName;
  QString Copyright, Manufacturer, License;
  QStringList LocFamilyNames;  // in all languages
  bool EmbedForbidden = false;
  int UnitsPerEm = 0, FontFlags = 0;
  PdfRectangle BoundingBox;
  double ItalicAngle = 0;
  int UnderlinePosition = 0, Ascent = 0, Descent = 0, LineGap = 0, CapHeight = 0;  // font units
  std::vector<int> GlyphWidths;
  TKerningTable Kern;

 private:
  struct TTableInfo {
    qsizetype Offset, Length;
  };

  PdfTrueTypeData(QByteArray const& fontData, qsizetype fontStart);

  template <class T>
  T Read(qsizetype offset) const;
  int GetMotorolaUInt16(qsizetype offset) const { return Read<quint16>(offset); }
  int GetMotorolaInt16(qsizetype offset) const { return Read<qint16>(offset); }
  quint32 GetMotorolaUInt32(qsizetype offset) const { return Read<quint32>(offset); }
  QString GetUnicodeString(qsizetype start, qsizetype size) const;
  QString GetRomanString(qsizetype start, qsizetype size) const;

  void LoadTables(qsizetype fontStart);
  qsizetype Find(char const* table) const;  // throws when it is missing
  void ParseNames();
  void ParseHead();
  void ParseHHead();
  void ParseCMaps();
  void ReadCMap(qsizetype start, int mask);
  void ReadSegments(qsizetype start, int mask);
  void ParsePost();
  void ParseOS2();
  void ParseHmtx();
  void ParseKerning();

  QByteArray m_FontData;
  QHash<QByteArray, TTableInfo> m_Tables;
  QHash<char32_t, int> m_CMap;
  int m_NumberOfHMetrics = 0;
};

}  // namespace Kavrel::Orvo
