#pragma once

#include <QString>
#include <stop_token>

#include "platform/Routine.h"

namespace Kavrel::Orvo {

struct SoftwareBundleInfo {
  QString Name;
  QString Path;
  QString Type;
  QString Description;
  bool IsAvailable = false;
};
using SoftwareBundleInfos = std::vector<SoftwareBundleInfo>;

enum class SoftwareInstallationResult {
  Success,
  DependencyMissing,
  BundleConfigurationError,  // the info file or a package file is missing
  AppInstallationFailed,
  AlreadyInstalled,
  NothingToInstall,
  InstallerBusy,
  BatteryCheckFailed,
  DiskSpaceCheckFailed,
  CopyingFileFailed,
  BundleInstallationFailed,
  Cancelled,
  SignatureCheckFailed
};

enum class SoftwareInstallerState { Ready, CopyingFilesInProgress, SystemUpdateInProgress };

class ISoftwarePackageProvider {
 public:
  virtual ~ISoftwarePackageProvider() = default;
  // Appends the bundles that this display unit can install.
  virtual Routine GetSoftwareUpdates(SoftwareBundleInfos& found) = 0;
};

// Main thread. Each operation calls its handler exactly once, possibly before it returns, and never throws.
class ISoftwarePackageInstaller {
 public:
  using Handler = std::function<void(SoftwareInstallationResult)>;

  virtual ~ISoftwarePackageInstaller() = default;
  virtual void InstallAsync(SoftwareBundleInfo const& bundle, std::stop_token cancellation, Handler done) = 0;
  // Installs the applications of a bundle whose system update has restarted the display unit.
  virtual void ResumeInstallationAsync(Handler done) = 0;

  Event<SoftwareInstallerState, SoftwareInstallerState> InstallerStateChanged;  // old, new
  Event<int> InstallerProgressChanged;                                          // percent
};

// Finds software bundles and holds the installer for them.
struct SoftwareBundleService {
  std::vector<ISoftwarePackageProvider*> Providers;
  ISoftwarePackageInstaller& Installer;

  // In the order of the providers.
  Routine GetSoftwareUpdatesAsync(SoftwareBundleInfos& found) const {
    for (ISoftwarePackageProvider* const provider : Providers) co_await provider->GetSoftwareUpdates(found);
  }
};

}  // namespace Kavrel::Orvo
