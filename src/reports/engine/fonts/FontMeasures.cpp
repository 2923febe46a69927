#include "reports/engine/fonts/FontMeasures.h"

#include <algorithm>
#include <cmath>

namespace Kavrel::Orvo {

int GlyphWidth(int glyph, std::vector<int> const& widths) {
  if (widths.empty()) return 0;
  return widths[static_cast<std::size_t>(std::clamp<std::ptrdiff_t>(glyph, 0, std::ssize(widths) - 1))];
}

double MeasureString(std::vector<int> const& glyphs, PdfTrueTypeData const& font) {
  int width = 0;
  for (std::size_t i = 0; i < glyphs.size(); ++i) {
    width += GlyphWidth(glyphs[i], font.GlyphWidths);
    if (i > 0) width += font.Kern.value(MakeHash(glyphs[i - 1], glyphs[i]));
  }
  return width * 1000.0 / font.UnitsPerEm;
}

std::vector<TKernedString> KernString(std::u32string const& text, std::vector<int> const& glyphs,
                                      TKerningTable const& kerning, int unitsPerEm) {
  std::vector<TKernedString> runs;
  if (glyphs.empty()) return runs;
  int kern = 0;
  std::size_t start = 0;
  for (std::size_t i = 0; i + 1 < glyphs.size(); ++i) {
    auto const pair = kerning.constFind(MakeHash(glyphs[i], glyphs[i + 1]));
    if (pair == kerning.cend()) continue;
    runs.push_back({kern, text.substr(start, i + 1 - start)});
    kern = static_cast<int>(std::nearbyint(*pair * 1000.0 / unitsPerEm));
    start = i + 1;
  }
  runs.push_back({kern, text.substr(start)});
  return runs;
}

}  // namespace Kavrel::Orvo
