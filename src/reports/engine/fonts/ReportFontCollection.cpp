#include "reports/engine/fonts/ReportFontCollection.h"

#include <QFileInfo>

#include "platform/CompositeFormat.h"
#include "platform/Files.h"
#include "reports/engine/ReportError.h"
#include "reports/engine/fonts/FontMeasures.h"

namespace Kavrel::Orvo {

ReportFontCollection const& ReportFontCollection::OfTheSystem() {
  static ReportFontCollection const installed = [] {
    ReportFontCollection fonts;
    QString const folder = QStringLiteral("/usr/share/fonts/truetype/");
    // Without one of them, its texts are set in another font.
    auto const add = [&](QString const& file) {
      if (QFile::exists(folder + file)) fonts.AddFontFile(folder + file);
    };
    // The first is called "liberation" since Debian 13.
    for (char const* const family : {"liberation2/LiberationSans-", "liberation/LiberationSans-", "crosextra/Carlito-",
                                     "roboto/unhinted/RobotoTTF/Roboto-"})
      for (char const* const style : {"Regular", "Bold", "Italic", "BoldItalic"}) add(family + QString(style) + ".ttf");
    // Chinese and Japanese, Korean, Hindi, Thai. Arabic is in DejaVu Sans.
    for (char const* const file :
         {"dejavu/DejaVuSans.ttf", "dejavu/DejaVuSans-Bold.ttf", "droid/DroidSansFallbackFull.ttf",
          "nanum/NanumGothic.ttf", "lohit-devanagari/Lohit-Devanagari.ttf", "tlwg/Loma.ttf", "tlwg/Loma-Bold.ttf"})
      add(file);
    fonts.SetFallbackFont(QStringLiteral("DejaVu Sans"));
    return fonts;
  }();
  return installed;
}

void ReportFontCollection::AddFontFile(QByteArray const& data) {
  for (PdfTrueTypeData& font : PdfTrueTypeData::GetCollection(data)) {
    if (font.EmbedForbidden || font.Table("glyf").isEmpty()) {
      throw ReportError(Format(u"the font {0} cannot be embedded in a report", font.FamilyName));
    }
    bool const isBold = font.FontFlags & PdfTrueTypeData::ForceBold,
               isItalic = font.FontFlags & PdfTrueTypeData::Italic;
    m_Fonts.push_back(std::unique_ptr<FontData>(new FontData{font.FamilyName, isBold, isItalic, std::move(font)}));
  }
}

// Reports need few pages of the 16 MB that all fonts take. Updates replace a font by renaming, so it stays whole.
void ReportFontCollection::AddFontFile(QString const& path) {
  QFile& file = *m_Files.emplace_back(std::make_unique<QFile>(path));
  uchar const* const data = file.open(QIODevice::ReadOnly) ? file.map(0, file.size()) : nullptr;
  if (!data) throw FileError(path, file.errorString());
  file.close();  // the mapping stays
  AddFontFile(QByteArray::fromRawData(reinterpret_cast<char const*>(data), file.size()));
}

FontData const& ReportFontCollection::Find(QString const& family, bool isBold, bool isItalic) const {
  if (m_Fonts.empty()) throw ReportError(QStringLiteral("there are no fonts for reports"));
  // Set in a wider font, texts would not fit the columns that were made for them.
  static QStringList const narrow = {"Calibri", "Aptos Narrow"};
  QString const name = narrow.contains(family, Qt::CaseInsensitive) ? QStringLiteral("Carlito") : family;
  // A font of the family in another style serves better than another family in the right one.
  FontData const* nearest = nullptr;
  int best = -1;
  for (auto const& font : m_Fonts) {
    int const likeness = (font->Name.compare(name, Qt::CaseInsensitive) == 0 ? 8 : 0) +
                         (font->Name == m_Fonts.front()->Name ? 4 : 0) + (font->IsBold == isBold ? 2 : 0) +
                         (font->IsItalic == isItalic ? 1 : 0);
    if (likeness > best) best = likeness, nearest = font.get();
  }
  return *nearest;
}

FontData const& ReportFontCollection::FindFor(char32_t character, FontData const& font) const {
  if (font.Font.GlyphOf(character)) return font;
  if (!m_Fallback.isEmpty()) {
    FontData const& fallback = Find(m_Fallback, font.IsBold, font.IsItalic);
    if (fallback.Font.GlyphOf(character)) return fallback;
  }
  for (auto const& other : m_Fonts)
    if (other->Font.GlyphOf(character)) return *other;
  return font;
}

std::vector<TextRun> SplitIntoRuns(std::u32string_view text, FontData const& font, ReportFontCollection const& fonts) {
  std::vector<TextRun> runs;
  for (char32_t character : text) {
    if (character < 0x20) character = ' ';
    FontData const& chosen = fonts.FindFor(character, font);
    if (runs.empty() || runs.back().Font != &chosen) runs.push_back({&chosen, {}, {}});
    runs.back().Text += character;
    runs.back().Glyphs.push_back(chosen.Font.GlyphOf(character));
  }
  return runs;
}

double WidthOf(std::vector<TextRun> const& runs) {
  double width = 0;
  for (TextRun const& run : runs) {
    if (run.Shaped.empty()) width += MeasureString(run.Glyphs, run.Font->Font);
    for (std::size_t i = 0; i < run.Shaped.size(); ++i)
      width += run.Shaped[i].Move.x() + MeasureString({run.Glyphs[i]}, run.Font->Font);
  }
  return width / 1000;
}

}  // namespace Kavrel::Orvo
