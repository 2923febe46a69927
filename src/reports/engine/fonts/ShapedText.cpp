#include "reports/engine/fonts/ShapedText.h"

#include <raqm.h>

#include <algorithm>
#include <map>
#include <set>

#include "reports/engine/ReportError.h"
#include "reports/engine/fonts/FontMeasures.h"

namespace Kavrel::Orvo {
namespace {

constexpr int Em = 1000;

// The fonts of one line as the shaping library reads them.
class ShapingFonts {
 public:
  ShapingFonts() {
    if (FT_Init_FreeType(&m_Library)) throw ReportError(QStringLiteral("fonts cannot be read"));
  }
  ShapingFonts(ShapingFonts const&) = delete;
  ~ShapingFonts() { FT_Done_FreeType(m_Library); }  // with its faces

  FT_Face FaceOf(FontData const& font) {
    auto const [known, isNew] = m_Faces.try_emplace(&font);
    QByteArray const& data = font.Font.Bytes();
    if (isNew && (FT_New_Memory_Face(m_Library, reinterpret_cast<FT_Byte const*>(data.constData()),
                                     static_cast<FT_Long>(data.size()), 0, &known->second) ||
                  FT_Set_Pixel_Sizes(known->second, Em, Em)))
      throw ReportError("the font " + font.Name + " cannot be read");
    return known->second;
  }
  FontData const* FontOf(FT_Face face) const {
    return std::ranges::find(m_Faces, face, [](auto const& known) { return known.second; })->first;
  }

 private:
  FT_Library m_Library = nullptr;
  std::map<FontData const*, FT_Face> m_Faces;
};

bool IsRightToLeft(char32_t c) {
  auto const direction = QChar::direction(c);
  return direction == QChar::DirR || direction == QChar::DirAL;
}

}  // namespace

bool NeedsShaping(std::u32string_view text) {
  // Hebrew to Myanmar, Khmer and Mongolian, and the other forms of Hebrew and Arabic letters.
  static constexpr std::pair<char32_t, char32_t> Scripts[] = {
      {0x590, 0x109f}, {0x1780, 0x18af}, {0xfb1d, 0xfdff}, {0xfe70, 0xfefe}};
  return std::ranges::any_of(text, [](char32_t c) {
    return std::ranges::any_of(Scripts, [c](auto const& script) { return c >= script.first && c <= script.second; });
  });
}

std::vector<TextRun> ShapeLine(std::u32string_view text, FontData const& font, ReportFontCollection const& fonts) {
  ShapingFonts faces;
  std::unique_ptr<raqm_t, decltype(&raqm_destroy)> const layout(raqm_create(), raqm_destroy);
  std::vector<std::uint32_t> const characters(text.begin(), text.end());
  raqm_set_text(layout.get(), characters.data(), characters.size());
  raqm_set_freetype_load_flags(layout.get(), FT_LOAD_NO_HINTING);
  for (std::size_t i = 0; i < text.size(); ++i)
    raqm_set_freetype_face_range(layout.get(), faces.FaceOf(fonts.FindFor(text[i], font)), i, 1);
  if (!raqm_layout(layout.get())) throw ReportError(QStringLiteral("a text cannot be set"));

  std::size_t count = 0;
  raqm_glyph_t const* const glyphs = raqm_get_glyphs(layout.get(), &count);
  std::set<std::size_t> starts{text.size()};  // of the syllables
  for (std::size_t i = 0; i < count; ++i) starts.insert(glyphs[i].cluster);
  std::vector<TextRun> runs;
  std::u32string syllable;
  double x = 0, end = 0;  // of the next glyph, and where the last one ended
  for (std::size_t i = 0; i < count; ++i) {
    raqm_glyph_t const& glyph = glyphs[i];
    std::size_t const start = glyph.cluster;
    if (i == 0 || glyphs[i - 1].cluster != start) {
      syllable = text.substr(start, *starts.upper_bound(start) - start);
      if (IsRightToLeft(syllable.front())) std::ranges::reverse(syllable);
    }
    // A letter for each glyph, and the rest for the last one, so that readers find the text between the right edges.
    bool const isLast = i + 1 == count || glyphs[i + 1].cluster != start;
    std::size_t const letters = isLast ? syllable.size() : std::min<std::size_t>(syllable.size(), 1);
    FontData const* const used = faces.FontOf(glyph.ftface);
    if (runs.empty() || runs.back().Font != used) runs.push_back({used, {}, {}});
    double const left = x + glyph.x_offset / 64.0;
    runs.back().Glyphs.push_back(static_cast<int>(glyph.index));
    runs.back().Shaped.push_back({{left - end, glyph.y_offset / 64.0}, syllable.substr(0, letters)});
    syllable.erase(0, letters);
    end = left + MeasureString({static_cast<int>(glyph.index)}, used->Font);
    x += glyph.x_advance / 64.0;
  }
  return runs;
}

}  // namespace Kavrel::Orvo
