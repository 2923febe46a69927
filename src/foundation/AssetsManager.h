#pragma once

#include <QString>
#include <QStringList>

namespace Kavrel::Orvo::AssetsManager {

// The folder of the files that come with the application: texts, templates, pictures, manual. It is the nearest
// "assets" beside or above the executable: beside it when installed, the source tree's when run from a build folder.
QString Folder();

// The path of a file or folder in it. Throws FileError for a name that leads out of it.
QString GetFilePath(QString const& name);
bool Exists(QString const& name);
// The names of all files below a folder, subfolders included, that match a pattern such as "*.xlsx"; sorted.
QStringList GetFiles(QString const& folder, QString const& searchPattern);

}  // namespace Kavrel::Orvo::AssetsManager
