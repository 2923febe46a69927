#include "persistence/files/FileTag.h"

#include <algorithm>
#include <array>
#include <vector>

#include "foundation/types/ProgramTypeExtensions.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo {
namespace {

struct TypeRow {
  FileType Type;
  char const* Icon;
  std::optional<ProgramType> Program;
};

std::array const Types{
    TypeRow{FileType::Image, "Icon.NoImage", {}},
    TypeRow{FileType::Pdf, "ReportPDFIcon", {}},
    TypeRow{FileType::Excel, "ReportExcelIcon", {}},
    TypeRow{FileType::ShaftMeasurement, "Legacy.Icon.Program.Horizontal", ProgramType::Shaft},
    TypeRow{FileType::ValuesMeasurement, "Legacy.Icon.Program.Values", ProgramType::Values},
    TypeRow{FileType::PulvoMeasurement, "Legacy.Icon.Program.Belt", ProgramType::Pulvo},
    TypeRow{FileType::TremoraMeasurement, "Legacy.Icon.Program.Tremora", ProgramType::Tremora},
    TypeRow{FileType::VerticalMeasurement, "Legacy.Icon.Program.Vertical", ProgramType::Vertical},
    TypeRow{FileType::VibMeasurement, "Legacy.Icon.Program.Vib", ProgramType::Vib},
    TypeRow{FileType::TrainMeasurement, "Legacy.Icon.Program.Machinetrain", ProgramType::Train},
    TypeRow{FileType::TwistMeasurement, "Legacy.Icon.Program.Twist", ProgramType::Twist},
    TypeRow{FileType::DetachedCardanMeasurement, "Legacy.Icon.Program.DetachedCardan", ProgramType::DetachedCardan},
    TypeRow{FileType::BasicFlatnessMeasurement, "Legacy.Icon.Program.BasicFlatness", ProgramType::BasicFlatness},
    TypeRow{FileType::StraightnessMeasurement, "Legacy.Icon.Program.Straightness", ProgramType::Straightness},
    TypeRow{FileType::BoreCenterMeasurement, "Legacy.Icon.Program.BoreCenter", ProgramType::BoreCenter},
};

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

FileType ProgramTypeToFileType(ProgramType program) {
  auto const row = std::ranges::find(Types, program, &TypeRow::Program);
  return row != Types.end() ? row->Type : FileType::Invalid;
}

QString GetIconForFileType(FileType type) {
  auto const row = std::ranges::find(Types, type, &TypeRow::Type);
  return row != Types.end() ? row->Icon : "Icon.Folder";
}

QString GetPrettyNameForType(FileType type) {
  switch (type) {
    case FileType::Image:
      return "File_PrettyName_Image";
    case FileType::Pdf:
      return "File_PrettyName_Pdf";
    case FileType::Excel:
      return "File_PrettyName_Excel";
    case FileType::ShaftMeasurement:
      return "File_PrettyName_Shaft";
    case FileType::ValuesMeasurement:
      return "File_PrettyName_Values";
    default:
      return "File_PrettyName_Unknown";
  }
}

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
  if (auto const program = AsProgramType(tag)) return GetIconForFileType(ProgramTypeToFileType(*program));
  if (tag == QR) return "Legacy.Icon.QR";
  if (tag == Favorite) return "Icon.Favorite";
  auto const row = std::ranges::find(Categories(), tag, &TagRow::Tag);
  return row != Categories().end() ? row->Icon : "Icon.Filter";
}

}  // namespace Kavrel::Orvo
