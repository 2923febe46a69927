#pragma once

#include <string>
#include <vector>

#include "reports/engine/fonts/PdfTrueTypeData.h"

namespace Kavrel::Orvo {

inline quint32 MakeHash(int left, int right) { return static_cast<quint32>(left) << 16 | static_cast<quint32>(right); }

// Glyphs past the last measured one are as wide as that one.
int GlyphWidth(int glyph, std::vector<int> const& widths);

// The width of the glyphs side by side, kerned, in thousandths of an em.
double MeasureString(std::vector<int> const& glyphs, PdfTrueTypeData const& font);

// A part of a text and the kerning before it, in thousandths of an em.
struct TKernedString {
  int Kern;
  std::u32string Text;
  bool operator==(TKernedString const&) const = default;
};

// Splits a text wherever a pair is kerned; glyphs and characters match one to one.
std::vector<TKernedString> KernString(std::u32string const& text, std::vector<int> const& glyphs,
                                      TKerningTable const& kerning, int unitsPerEm);

}  // namespace Kavrel::Orvo
