#include "foundation/VersionInfo.h"

#include <QCoreApplication>
#include <QFile>

#include "foundation/texts/TextFile.h"

namespace Kavrel::Orvo::VersionInfo {
namespace {

QString Fact(QString const& name) {
  static auto const facts = [] {
    QFile file(QCoreApplication::applicationDirPath() + "/version.txt");
    return file.open(QIODevice::ReadOnly) ? ReadTextFile(file.readAll()).Texts : QHash<QString, QString>();
  }();
  return facts.value(name);
}

}  // namespace

QString BundleVersionName() { return QStringLiteral(ORVO_VERSION_NAME); }
QString BundleVersionCode() { return QStringLiteral(ORVO_VERSION_CODE); }
QString Branch() { return Fact("Branch"); }
QString Commit() { return Fact("Commit"); }
QString Host() { return Fact("Host"); }
QString UiToolkitVersion() { return QString::fromLatin1(qVersion()); }

QString FullVersionInfo() {
  return ("Orvo " + BundleVersionName() + " (" + BundleVersionCode() + ") " + Commit()).trimmed();
}

}  // namespace Kavrel::Orvo::VersionInfo
