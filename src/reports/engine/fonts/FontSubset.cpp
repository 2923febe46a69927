#include "reports/engine/fonts/FontSubset.h"

#include <QtEndian>
#include <bit>

#include "reports/engine/ReportError.h"

namespace Kavrel::Orvo {
namespace {

template <class T>
void WriteMotorola(QByteArray& bytes, T value) {
  char data[sizeof(T)];
  qToBigEndian(value, data);
  bytes.append(data, sizeof(T));
}

template <class T>
T ReadMotorola(QByteArrayView bytes, qsizetype offset) {
  if (offset + qsizetype(sizeof(T)) > bytes.size()) throw ReportError(QStringLiteral("the font ends too early"));
  return qFromBigEndian<T>(bytes.data() + offset);
}

class GlyphReader {
 public:
  explicit GlyphReader(PdfTrueTypeData const& font)
      : m_Glyphs(font.Table("glyf")),
        m_Places(font.Table("loca")),
        m_HasLongPlaces(ReadMotorola<quint16>(font.Table("head"), 50)) {}

  int Count() const { return static_cast<int>(m_Places.size() / (m_HasLongPlaces ? 4 : 2)) - 1; }

  QByteArrayView Outline(int glyph) const {
    quint32 const start = Place(glyph), end = Place(glyph + 1);
    if (start > end || end > m_Glyphs.size()) throw ReportError(QStringLiteral("the font's glyphs are damaged"));
    return m_Glyphs.sliced(start, end - start);
  }

  // The glyphs that an outline is composed of.
  static std::vector<int> Parts(QByteArrayView outline) {
    enum { HasWords = 1, HasScale = 8, HasMore = 0x20, HasTwoScales = 0x40, HasMatrix = 0x80 };
    std::vector<int> parts;
    if (outline.isEmpty() || ReadMotorola<qint16>(outline, 0) >= 0) return parts;
    for (qsizetype at = 10;;) {
      int const flags = ReadMotorola<quint16>(outline, at);
      parts.push_back(ReadMotorola<quint16>(outline, at + 2));
      at += 4 + (flags & HasWords ? 4 : 2);
      at += flags & HasScale ? 2 : flags & HasTwoScales ? 4 : flags & HasMatrix ? 8 : 0;
      if (!(flags & HasMore)) return parts;
    }
  }

 private:
  quint32 Place(int glyph) const {
    return m_HasLongPlaces ? ReadMotorola<quint32>(m_Places, 4 * qsizetype(glyph))
                           : 2u * ReadMotorola<quint16>(m_Places, 2 * qsizetype(glyph));
  }

  QByteArrayView m_Glyphs, m_Places;
  bool m_HasLongPlaces;
};

quint32 CheckSum(QByteArray const& table) {
  quint32 sum = 0;
  for (qsizetype i = 0; i < table.size(); i += 4) sum += qFromBigEndian<quint32>(table.constData() + i);
  return sum;
}

// Tables in the order of their names, each on a multiple of four bytes.
QByteArray WriteFont(std::vector<std::pair<char const*, QByteArray>> tables) {
  auto const count = static_cast<quint16>(tables.size());
  auto const power = static_cast<quint16>(std::bit_width(count) - 1);
  QByteArray font, data;
  WriteMotorola<quint32>(font, 0x00010000);
  WriteMotorola<quint16>(font, count);
  WriteMotorola<quint16>(font, 16 << power);
  WriteMotorola<quint16>(font, power);
  WriteMotorola<quint16>(font, 16 * (count - (1 << power)));
  for (auto& [name, table] : tables) {
    auto const length = static_cast<quint32>(table.size());
    table.append((4 - table.size() % 4) % 4, '\0');
    font.append(name, 4);
    WriteMotorola<quint32>(font, CheckSum(table));
    WriteMotorola<quint32>(font, static_cast<quint32>(12 + 16 * count + data.size()));
    WriteMotorola<quint32>(font, length);
    data += table;
  }
  return font + data;
}

}  // namespace

QByteArray MakeFontSubset(PdfTrueTypeData const& font, std::set<int> glyphs) {
  GlyphReader const reader(font);
  glyphs.insert(0);
  std::vector<int> open(glyphs.begin(), glyphs.end());
  while (!open.empty()) {
    int const glyph = open.back();
    open.pop_back();
    for (int const part : GlyphReader::Parts(reader.Outline(glyph)))
      if (glyphs.insert(part).second) open.push_back(part);
  }

  QByteArray outlines, places;
  for (int glyph = 0; glyph < reader.Count(); ++glyph) {
    WriteMotorola<quint32>(places, static_cast<quint32>(outlines.size()));
    if (!glyphs.contains(glyph)) continue;
    outlines += reader.Outline(glyph);
    outlines.append((4 - outlines.size() % 4) % 4, '\0');
  }
  WriteMotorola<quint32>(places, static_cast<quint32>(outlines.size()));

  QByteArray head = font.Table("head").toByteArray();
  head[51] = 1;  // offsets of four bytes
  std::vector<std::pair<char const*, QByteArray>> tables;
  for (char const* const name : {"cvt ", "fpgm", "glyf", "head", "hhea", "hmtx", "loca", "maxp", "prep"}) {
    QByteArray const table = QByteArrayView(name) == "glyf"   ? outlines
                             : QByteArrayView(name) == "head" ? head
                             : QByteArrayView(name) == "loca" ? places
                                                              : font.Table(name).toByteArray();
    if (!table.isEmpty()) tables.emplace_back(name, table);
  }
  return WriteFont(std::move(tables));
}

}  // namespace Kavrel::Orvo
