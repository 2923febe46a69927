#include "gui/help/ManualManager.h"

#include <QDir>
#include <QPointer>
#include <QRegularExpression>

#include "foundation/ThreadHelper.h"
#include "platform/Zip.h"

namespace Kavrel::Orvo {

// The lock file exists until the copy is complete. It is outside the manual's folder, which is deleted.
static bool UnpackManual(QString const& archivePath, QString const& folder, QString const& lockPath) {
  try {
    QDir().mkpath(QFileInfo(lockPath).path());
    WriteFile(lockPath, {});
    ZipReader const archive(archivePath);
    QDir(folder).removeRecursively();
    archive.ExtractAll(folder);
    QFile::remove(lockPath);
    return true;
  } catch (FileError const& error) {
    Log::Error(ManualManager::MODULE, u"Failed to copy manual!");
    Log::Exception(ManualManager::MODULE, error);
    return false;
  }
}

ManualManager::ManualManager(ThreadHelper& background, QString packageFolder, QString cacheFolder)
    : m_Background(background), m_PackageFolder(std::move(packageFolder)), m_CacheFolder(std::move(cacheFolder)) {}

void ManualManager::UnzipAndCopyManualToCache(bool silentFail) {
  QString const archive = m_PackageFolder + "/Html.zip";
  for (QString const& path : {archive, QString(m_PackageFolder + "/Html.log")}) {
    if (QFile::exists(path)) continue;
    if (!silentFail) Log::Error(MODULE, u"Could not find: {0}", path);
    return;
  }
  QString const lock = ManualFolder() + ".lock";
  try {
    if (QFile::exists(lock))
      Log::Error(MODULE, u"Aborted while copying Manual, retrying...");
    else if (IsManualAlreadyInCache())
      return SetIsManualInCache(true);
  } catch (FileError const& error) {
    Log::Exception(MODULE, error);
    CheckFailed();
  }
  m_Background.RunAsync([archive, folder = ManualFolder(), lock] { return UnpackManual(archive, folder, lock); },
                        [self = QPointer(this)](bool isUnpacked) {
                          if (self && isUnpacked) self->SetIsManualInCache(true);
                        });
}

bool ManualManager::IsManualAlreadyInCache() const {
  auto const cached = ParseDateFromLog(ManualFolder() + "/Html.log");
  if (!cached) return false;
  auto const packaged = ParseDateFromLog(m_PackageFolder + "/Html.log");
  return packaged && *cached >= *packaged;
}

std::optional<QDateTime> ManualManager::ParseDateFromLog(QString const& path) {
  if (!QFile::exists(path)) return std::nullopt;
  auto const match = QRegularExpression("Date=\"(.*)\">").match(QString::fromUtf8(ReadFile(path, 1 << 20)));
  if (!match.hasMatch()) return std::nullopt;
  QDateTime const date = QDateTime::fromString(match.captured(1), Qt::ISODate);
  if (!date.isValid()) throw FileError(path, "not a date: " + match.captured(1));
  return date;
}

}  // namespace Kavrel::Orvo
