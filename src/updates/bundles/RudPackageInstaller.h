#pragma once

#include "updates/bundles/BundleWorkFolder.h"
#include "updates/bundles/GraphPackage.h"

namespace Kavrel::Orvo {

class ThreadHelper;

// Installs a signed bundle through the host: its system firmware if that is newer, else its applications. After a
// system update the applications are left for the resumption. Without a public key nothing is installed.
class RudPackageInstaller : public ISoftwarePackageInstaller {
 public:
  static constexpr char const* MODULE = "RudPackageInstaller";
  static constexpr qint64 MinAvailableSpaceRequiredMb = 2048;  // of 1,000,000 bytes
  static constexpr int BatteryCapacityRequired = 40;           // percent
  static constexpr double UpdateTimeoutInSeconds = 60;         // until the first progress of a system update
  static constexpr double SilenceTimeoutInSeconds = 30 * 60;   // for every other report of the host
  static constexpr qint64 CopyBlockSize = 20 << 20;            // bytes

  // The work folder is made inside `folder`.
  RudPackageInstaller(FrameLoop& frames, ThreadHelper& background, Host& host, QString const& folder,
                      QByteArray publicKeyPem, std::function<bool()> isDeveloperMode);

  // The cancellation is observed in the state CopyingFilesInProgress only.
  void InstallAsync(SoftwareBundleInfo const& bundle, std::stop_token cancellation, Handler done) override;
  void ResumeInstallationAsync(Handler done) override;

 private:
  using Result = SoftwareInstallationResult;
  using Packages = std::vector<GraphPackage>;

  bool RefuseWhileBusy(Handler const& done) const;
  // The steps end early by throwing InstallationEnded; any other exception gives the result `failure`.
  Routine Run(Routine steps, Result failure, Handler done);
  Routine Install(QString path, std::stop_token cancellation);
  Routine Resume();
  void SetState(SoftwareInstallerState state);

  void CheckBatteryAndSpace() const;
  Routine CopySoftwarePackage(QString path, std::stop_token cancellation);
  Routine CopyFile(QString sourcePath, QString targetPath, std::stop_token cancellation);
  Routine Unpack(QString bundleName);

  Packages LoadPackages() const;
  QString FileOf(GraphPackage const& package) const;
  GraphPackage const* FindFirmwareUpdate(Packages const& packages) const;
  Routine InstallFirmware(GraphPackage firmware);
  Routine InstallApplications(Packages packages);
  Routine InstallApplication(GraphPackage package);

  FrameLoop& m_Frames;
  ThreadHelper& m_Background;
  Host& m_Host;
  BundleWorkFolder const m_Folder;
  QByteArray const m_PublicKey;
  std::function<bool()> const m_IsDeveloperMode;
  SoftwareInstallerState m_State = SoftwareInstallerState::Ready;
  int m_FirmwareProgress = 0;  // percent
  double m_Deadline = 0;       // for the host's next report, in the loop's time
  Subscription m_ProgressReports;
  Routines m_Routines;
};

}  // namespace Kavrel::Orvo
