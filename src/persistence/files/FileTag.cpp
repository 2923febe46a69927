#include "persistence/files/FileTag.h"

#include <algorithm>
#include <vector>

#include "foundation/types/ProgramTypeExtensions.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo {
namespace {

struct TagRow {
  QString Tag;
  char const* LanguageKey;
  char const* Icon;
};

std::vector<TagRow> const& Categories() {
  static std::vector<TagRow> const rows{
      TagRow{FileTag::Template, "FileTag_Template", "Icon.Filter.Template"},
      TagRow{FileTag::Measurement, "FileTag_Measurement", "Icon.Filter.Measurement"},
      TagRow{FileTag::Image, "FileTag_Image", "Icon.NoImage"},
      TagRow{FileTag::Pdf, "FileTag_Pdf", "ReportPDFIcon"},
      TagRow{FileTag::Excel, "FileTag_Excel", "ReportExcelIcon"},
  };
  return rows;
}

}  // namespace

QStringList const& FileTag::AllProgramTags() {
  static QStringList const tags = [] {
    QStringList result;
    for (auto const& [program, name] : EnumEntries<ProgramType>()) result << ToTag(program);
    return result;
  }();
  return tags;
}

QStringList const& FileTag::AllCategoryTags() {
  static QStringList const tags = [] {
    QStringList result;
    for (TagRow const& row : Categories()) result << row.Tag;
    return result;
  }();
  return tags;
}

QString FileTag::LanguageKeyForTag(QString const& tag) {
  if (AsProgramType(tag)) return tag.mid(1);
  if (tag == Favorite) return "FileTag_Favorite";
  auto const row = std::ranges::find(Categories(), tag, &TagRow::Tag);
  return row != Categories().end() ? QString(row->LanguageKey) : QString();
}

QString FileTag::IconKeyForTag(QString const& tag) {
  if (auto const program = AsProgramType(tag)) {
    char const* const icon = FactsOf(*program).Icon;
    return icon ? icon : "Icon.Folder";
  }
  if (tag == QR) return "Legacy.Icon.QR";
  if (tag == Favorite) return "Icon.Favorite";
  auto const row = std::ranges::find(Categories(), tag, &TagRow::Tag);
  return row != Categories().end() ? row->Icon : "Icon.Filter";
}

QString FileTag::CodeText(QString const& scanned) {
  constexpr int LongestCode = 500;
  // Industrial codes separate their parts by control characters, which no document can hold.
  QString text = scanned.simplified().left(LongestCode);
  text.removeIf([](QChar character) { return character < u' '; });
  return text;
}

}  // namespace Kavrel::Orvo
