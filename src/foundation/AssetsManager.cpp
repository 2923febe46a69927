#include "foundation/AssetsManager.h"

#include <QCoreApplication>
#include <QDir>
#include <QDirIterator>
#include <stdexcept>

#include "platform/Files.h"

namespace Kavrel::Orvo::AssetsManager {

QString Folder() {
  static QString const folder = [] {
    QDir above(QCoreApplication::applicationDirPath());
    do {
      if (above.exists("assets/texts")) return above.absoluteFilePath("assets");
    } while (above.cdUp());
    throw std::runtime_error("no assets folder beside or above the application");
  }();
  return folder;
}

QString GetFilePath(QString const& name) { return PathBelow(Folder(), name); }

bool Exists(QString const& name) { return QFile::exists(GetFilePath(name)); }

QStringList GetFiles(QString const& folder, QString const& searchPattern) {
  QStringList names;
  QDirIterator files(GetFilePath(folder), {searchPattern}, QDir::Files, QDirIterator::Subdirectories);
  while (files.hasNext()) names << files.next().mid(Folder().size() + 1);
  names.sort();
  return names;
}

}  // namespace Kavrel::Orvo::AssetsManager
