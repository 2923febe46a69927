#include "persistence/files/FileNames.h"

#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>

#include "platform/Files.h"

namespace Kavrel::Orvo {

// Windows keeps these names for devices, whatever their extension.
static QString RenameDevice(QString fileName, QString const& suffix) {
  static QRegularExpression const device(R"(^(con|prn|aux|nul|(com|lpt)[1-9¹²³])(?=\.|$))",
                                         QRegularExpression::CaseInsensitiveOption);
  return fileName.replace(device, "\\1" + suffix);
}

QString ReplaceIllegalCharacters(QString const& name, QString const& replaceWith) {
  static QString const illegal = QStringLiteral(";:,./%#$?{}&<>*!'\"@+`|=");
  QString result;
  for (QChar const character : name) {
    if (illegal.contains(character))
      result += replaceWith;
    else
      result += character;
  }
  return RenameDevice(result, replaceWith);
}

QString NameOnSticks(QString fileName) {
  static QRegularExpression const unknown(R"([:?*"<>|\\\x01-\x1F])");
  return RenameDevice(fileName.replace(unknown, "_"), "_");
}

QString GetUniqueFilePath(QString const& folder, QString const& fileNameWithExtension, QString const& separator) {
  return GetUniqueFilePath(folder, fileNameWithExtension, separator, [](QString const& path) {
    return QFileInfo(path).isFile() || QFileInfo(PartPathOf(path)).isFile();
  });
}

QString GetUniqueFilePath(QString const& folder, QString const& fileNameWithExtension, QString const& separator,
                          std::function<bool(QString const& path)> const& isTaken) {
  QDir const target(folder);
  QFileInfo const name(fileNameWithExtension);
  QString const extension = name.suffix().isEmpty() ? QString() : '.' + name.suffix();
  QString path = target.filePath(fileNameWithExtension);
  for (int i = 0; isTaken(path); ++i) {
    path = target.filePath(name.completeBaseName() + separator + QString::number(i) + extension);
  }
  return path;
}

QString TakeUniqueFilePath(QString const& folder, QString const& fileNameWithExtension, QString const& separator) {
  return GetUniqueFilePath(folder, fileNameWithExtension, separator,
                           [](QString const& path) { return !TakeFilePath(path); });
}

bool TakeFilePath(QString const& path) {
  QFile part(PartPathOf(path));
  bool const isNew = part.open(QIODevice::NewOnly);
  if (!isNew && QFileInfo(part).isFile()) return false;
  if (!QFileInfo(path).isFile()) return true;  // where nothing can be written, the writer gets the error
  if (isNew) part.remove();
  return false;
}

}  // namespace Kavrel::Orvo
