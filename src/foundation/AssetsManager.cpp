#include "foundation/AssetsManager.h"

#include <QCoreApplication>
#include <QDir>
#include <stdexcept>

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

}  // namespace Kavrel::Orvo::AssetsManager
