#include "persistence/files/FileNames.h"

#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>

namespace Kavrel::Orvo {

QString ReplaceIllegalCharacters(QString const& name, QString const& replaceWith) {
  static QString const illegal = QStringLiteral(";:,./%#$?{}&<>*!'\"@+`|=");
  QString result;
  for (QChar const character : name) {
    if (illegal.contains(character))
      result += replaceWith;
    else
      result += character;
  }
  static QRegularExpression const windowsDevice("^(con|prn|aux|nul|(com|lpt)[1-9¹²³])$",
                                                QRegularExpression::CaseInsensitiveOption);
  return result.contains(windowsDevice) ? result + replaceWith : result;
}

QString NameOnSticks(QString fileName) {
  static QRegularExpression const unknown(R"([:?*"<>|\\\x01-\x1F])");
  return fileName.replace(unknown, "_");
}

QString GetUniqueFilePath(QString const& folder, QString const& fileNameWithExtension, QString const& separator) {
  return GetUniqueFilePath(folder, fileNameWithExtension, separator,
                           [](QString const& path) { return QFileInfo(path).isFile(); });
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

}  // namespace Kavrel::Orvo
