#include "gui/files/list/FileItemVM.h"

#include "foundation/texts/Lexicon.h"

namespace Kavrel::Orvo {

QString FileItemVM::Extension() const {
  qsizetype const dot = File.Name.lastIndexOf('.');
  return dot < 0 ? QString() : File.Name.sliced(dot);
}

QString FileItemVM::DisplayName() const {
  return File.Name.chopped(Extension().size()).normalized(QString::NormalizationForm_C).simplified();
}

QString FileItemVM::PrettyType() const { return m_Texts[GetPrettyNameForType(File.Meta.Type)]; }

FileCommand::FileCommand(QString key, QString name, QString iconKey, RowTest availableForFile, RowAction const& action)
    : DelegateCommand(Action([action](QVariant const& parameter) {
        if (auto* const row = qobject_cast<FileItemVM*>(parameter.value<QObject*>())) action(*row);
      })),
      Key(std::move(key)),
      Name(std::move(name)),
      IconKey(std::move(iconKey)),
      AvailableForFile(std::move(availableForFile)) {}

}  // namespace Kavrel::Orvo
