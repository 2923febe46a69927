#pragma once

#include "updates/SoftwareBundleService.h"

namespace Kavrel::Orvo {

// Ends an installation with this result. The reason is logged where it is thrown.
struct InstallationEnded {
  SoftwareInstallationResult Result;
};

// The private folder in which the copy of a bundle is checked and unpacked. A plain value: each worker gets a copy.
class BundleWorkFolder {
 public:
  static constexpr char const* MODULE = "RudPackageInstaller";
  static constexpr char const* UpdateDirectoryName = "rudupdate";
  static constexpr char const* LegacyUpdateDirectoryName = "orvorudupdate";

  explicit BundleWorkFolder(QString const& parent)
      : Path(parent + '/' + UpdateDirectoryName), m_LegacyPath(parent + '/' + LegacyUpdateDirectoryName) {}

  QString const Path;
  QString InfoFilePath() const;
  // Exists once the installation of the applications has begun, so that an application that replaces itself does not
  // begin it again at each start.
  QString MarkerPath() const { return Path + "/app_installation_started_token"; }

  // Leaves an empty folder that only this account can open. Throws FileError.
  void Recreate() const;
  void RenamePre833UpdateDirectory() const;
  // The file name of the copied bundle; empty without one.
  QString FindBundle() const;
  // Checks the signature of the copied bundle, and replaces all other files by its content. Throws InstallationEnded,
  // FileError for a failing disk and UpdateError for a damaged archive.
  void Unpack(QString const& bundleName, QByteArray const& publicKey, qint64 freeBytes) const;

 private:
  void RemoveAllBut(QString const& bundleName) const;

  QString const m_LegacyPath;
};

}  // namespace Kavrel::Orvo
