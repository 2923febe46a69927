#pragma once

#include <map>

#include "reports/engine/fonts/ReportFontCollection.h"
#include "reports/engine/pdf/PdfFile.h"

namespace Kavrel::Orvo {

// The fonts of a PDF. Each is embedded with the glyphs that its texts use, once all texts are there.
class PdfFonts {
 public:
  // The operators that show a run at the current text position.
  QByteArray Show(TextRun const& run, double size);
  // The fonts as pages refer to them.
  QByteArray Write(PdfFile& file) const;

 private:
  struct UsedFont {
    QByteArray Name;
    std::map<int, std::u32string> Texts;  // by glyph: what readers find and copy
  };
  static int WriteFont(PdfFile& file, PdfTrueTypeData const& font, UsedFont const& used);

  std::map<FontData const*, UsedFont> m_Fonts;
};

}  // namespace Kavrel::Orvo
