/*
 * Derives what a row shows from its file entry. The description starts with the program found in
 * the tags or, without one, with the type of the file, and then adds what else applies. Icon and
 * type text share one test for damage, so they agree about it.
 */
#include "gui/files/list/FileItemVM.h"

#include "foundation/texts/Lexicon.h"
#include "foundation/types/ProgramTypeExtensions.h"

namespace Kavrel::Orvo {

QString FileItemVM::Extension() const {
  // The last dot counts: "a.b.pdf" gives ".pdf". A name like ".pdf" is all extension, which leaves
  // DisplayName empty.
  qsizetype const dot = File.Name.lastIndexOf('.');
  return dot < 0 ? QString() : File.Name.sliced(dot);
}

QString FileItemVM::DisplayName() const {
  // Composes split accents into single characters and turns each run of whitespace, line breaks
  // included, into one space.
  return File.Name.chopped(Extension().size()).normalized(QString::NormalizationForm_C).simplified();
}

bool FileItemVM::IsDamaged() const {
  return !File.IsCirrane && File.Meta.Type == FileType::Invalid && File.Meta.Tags.isEmpty();
}

QString FileItemVM::PrettyType() const {
  switch (File.Meta.Type) {
    case FileType::Image:
      return m_Texts["File_PrettyName_Image"];
    case FileType::Pdf:
      return m_Texts["File_PrettyName_Pdf"];
    case FileType::Excel:
      return m_Texts["File_PrettyName_Excel"];
    case FileType::Measurement:  // named by its program
    case FileType::Invalid:
      break;
  }
  return m_Texts[IsDamaged() ? "File_PrettyName_Damaged" : "File_PrettyName_Unknown"];
}

QString FileItemVM::Icon() const { return IsDamaged() ? "Icon.Warning" : GetIconForMeta(File.Meta); }

QString FileItemVM::Description() const {
  auto const program = std::ranges::find_if(File.Meta.Tags, [](auto& tag) { return AsProgramType(tag).has_value(); });
  QStringList parts(program != File.Meta.Tags.end() ? m_Texts[FileTag::LanguageKeyForTag(*program)] : PrettyType());
  if (File.Meta.IsTemplate()) parts << m_Texts["FileManager_Template"];
  if (File.Meta.IsFavorite()) parts << m_Texts["FileManager_Favorite"];
  if (File.IsCirrane && File.IsExistingLocally) parts << m_Texts["FileManager_Downloaded"];
  return parts.join(" · ");
}

FileCommand::FileCommand(QString key, QString name, QString iconKey, RowTest availableForFile, RowAction const& action)
    : DelegateCommand(Action([action](QVariant const& parameter) {
        // A parameter that is null or not a file row is ignored.
        if (auto* const row = qobject_cast<FileItemVM*>(parameter.value<QObject*>())) action(*row);
      })),
      Key(std::move(key)),
      Name(std::move(name)),
      IconKey(std::move(iconKey)),
      AvailableForFile(std::move(availableForFile)) {}

}  // namespace Kavrel::Orvo
