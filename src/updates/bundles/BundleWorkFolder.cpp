/*
 * Manages the folder in which a copied bundle is checked and unpacked. For a new installation
 * Recreate empties it, the copy is put there, and Unpack verifies and extracts it. For a
 * resumption RenamePre833UpdateDirectory first takes over a legacy folder, and FindBundle supplies
 * the name for Unpack. Unpack can be repeated, since it keeps the bundle and its signature and
 * deletes the rest before it extracts.
 */
#include "updates/bundles/BundleWorkFolder.h"

#include <QDir>

#include "foundation/Log.h"
#include "platform/Zip.h"
#include "updates/bundles/BundleSignature.h"
#include "updates/bundles/SoftwareBundle.h"

namespace Kavrel::Orvo {
namespace {

// A link is removed, not followed.
void RemoveEntry(QString const& path) {
  QFileInfo const entry(path);
  // exists() follows links, so a link whose target is gone needs the second test to be removed as
  // well.
  if (!entry.exists() && !entry.isSymLink()) return;
  bool const isFolder = entry.isDir() && !entry.isSymLink();
  if (!(isFolder ? QDir(path).removeRecursively() : QFile::remove(path))) throw FileError(path, "cannot be removed");
}

ZipReader OpenBundle(QString const& path, QString const& folder) {
  try {
    ZipReader archive(path);
    for (ZipEntry const& entry : archive.Entries()) PathBelow(folder, entry.Name);
    return archive;
  } catch (FileError const& error) {
    // As an UpdateError a damaged archive passes by the installer's FileError handler, which would
    // report CopyingFileFailed.
    throw UpdateError(QString::fromUtf8(error.what()));
  }
}

}  // namespace

QString BundleWorkFolder::InfoFilePath() const { return Path + '/' + SoftwareBundle::InfoFileName; }

void BundleWorkFolder::Recreate() const {
  RemoveEntry(m_LegacyPath);
  RemoveEntry(Path);
  if (!QDir().mkdir(Path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner)) {
    throw FileError(Path, "cannot be created");
  }
}

void BundleWorkFolder::RenamePre833UpdateDirectory() const {
  if (!QFileInfo::exists(m_LegacyPath)) return;
  if (QFileInfo::exists(Path)) {
    Log::Info(MODULE, u"Found both pre 8.3.3 update directory {0} and new {1}, deleting {0}", m_LegacyPath, Path);
    return RemoveEntry(m_LegacyPath);
  }
  Log::Info(MODULE, u"Found pre 8.3.3 update directory {0}, renaming to {1}", m_LegacyPath, Path);
  ReplaceFile(Path, m_LegacyPath);
  QFile::setPermissions(Path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
}

QString BundleWorkFolder::FindBundle() const {
  for (QString const& name : QDir(Path).entryList({"*.rud"}, QDir::Files)) {
    if (QFileInfo::exists(SignaturePathOf(Path + '/' + name))) return name;
  }
  return {};
}

void BundleWorkFolder::RemoveAllBut(QString const& bundleName) const {
  for (QString const& name :
       QDir(Path).entryList(QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot)) {
    if (name != bundleName && name != SignaturePathOf(bundleName)) RemoveEntry(Path + '/' + name);
  }
}

void BundleWorkFolder::Unpack(QString const& bundleName, QByteArray const& publicKey, qint64 freeBytes) const {
  QString const bundlePath = Path + '/' + bundleName;
  // Comes before the signature check, so that a refused bundle leaves no older info file to resume
  // from.
  RemoveAllBut(bundleName);
  if (bundleName.isEmpty() || !HasValidSignature(bundlePath, publicKey)) {
    throw InstallationEnded{SoftwareInstallationResult::SignatureCheckFailed};
  }
  ZipReader const archive = OpenBundle(bundlePath, Path);
  for (ZipEntry const& entry : archive.Entries()) {
    // Each size is taken from what is left: with 100 bytes free, entries of 60 and 50 leave 40,
    // then -10, which throws. A negative size would add space and is refused.
    if (entry.Size < 0 || (freeBytes -= entry.Size) < 0) {
      Log::Error(MODULE, u"The unpacked bundle does not fit on the disk");
      throw InstallationEnded{SoftwareInstallationResult::DiskSpaceCheckFailed};
    }
  }
  archive.ExtractAll(Path);
  // The resumption after the restart needs it.
  SyncFile(bundlePath);
}

}  // namespace Kavrel::Orvo
