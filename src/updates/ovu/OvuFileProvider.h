// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include "updates/SoftwareBundleService.h"

namespace Kavrel::Orvo {

class Host;
class Storage;
class ThreadHelper;

// Finds the older update files on the USB stick whose conditions hold. The application does not register it, since
// these files cannot be installed.
class OvuFileProvider : public ISoftwarePackageProvider {
 public:
  OvuFileProvider(ThreadHelper& background, Storage const& storage, Host const& host)
      : m_Background(background), m_Storage(storage), m_Host(host) {}

  Routine GetSoftwareUpdates(SoftwareBundleInfos& found) override;

 private:
  ThreadHelper& m_Background;
  Storage const& m_Storage;
  Host const& m_Host;
};

// Installs nothing, and reports that as a failure.
class OvuPackageInstaller : public ISoftwarePackageInstaller {
 public:
  void InstallAsync(SoftwareBundleInfo const&, std::stop_token, Handler done) override {
    done(SoftwareInstallationResult::BundleInstallationFailed);
  }
  void ResumeInstallationAsync(Handler done) override { done(SoftwareInstallationResult::NothingToInstall); }
};

}  // namespace Kavrel::Orvo
