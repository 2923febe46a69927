// The part of the installer that hands the unpacked packages to the host.
#include <QFileInfo>

#include "foundation/Log.h"
#include "platform/Files.h"
#include "platform/Host.h"
#include "updates/bundles/RudPackageInstaller.h"

namespace Kavrel::Orvo {

// Both callers unpack first, so a missing info file means that the bundle has none.
RudPackageInstaller::Packages RudPackageInstaller::LoadPackages() const {
  QString const path = m_Folder.InfoFilePath();
  Log::Info(MODULE, u"Checking for {0}", path);
  if (!QFileInfo::exists(path)) throw InstallationEnded{Result::BundleConfigurationError};
  return GetFlattenedAndCompressedPackages(
      SoftwareBundle::LoadRudMetaData(ReadFile(path, SoftwareBundle::MaxInfoFileSize)));
}

QString RudPackageInstaller::FileOf(GraphPackage const& package) const {
  try {
    // The location comes from the bundle's info file; one that PathBelow rejects ends in the same
    // result as one that names no file.
    QString const path = PathBelow(m_Folder.Path, package.Location);
    if (QFileInfo(path).isFile()) return path;
  } catch (FileError const& error) {
    Log::Exception(MODULE, error);
  }
  Log::Error(MODULE, u"Package file {0} could not be found", package.Id);
  throw InstallationEnded{Result::BundleConfigurationError};
}

GraphPackage const* RudPackageInstaller::FindFirmwareUpdate(Packages const& packages) const {
  GraphPackage const* firmware = nullptr;
  for (GraphPackage const& package : packages) {
    if (!package.IsInBundle || package.Type != BundlePackageType::Firmware) continue;
    // exchange returns the previous pointer, so a second firmware package throws, whether or not
    // either is newer.
    if (std::exchange(firmware, &package)) throw UpdateError("The bundle has more than one firmware package");
  }
  if (!firmware) return nullptr;
  Log::Debug(MODULE, u"Found firmware package {0} {1}, checking versions", firmware->Id, firmware->Version);
  return firmware->IsUpdate(m_Host, m_IsDeveloperMode()) ? firmware : nullptr;
}

Routine RudPackageInstaller::InstallFirmware(GraphPackage firmware) {
  QString const path = FileOf(firmware);
  Log::Info(MODULE, u"Starting firmware installation from {0}", path);
  m_FirmwareProgress = 0;
  // Deadline and subscription are set up before the host is called, so that an early report is not
  // missed. The first report has 60 seconds; each one then allows 30 minutes more from its
  // arrival.
  m_Deadline = m_Frames.Time() + UpdateTimeoutInSeconds;
  m_ProgressReports = m_Host.InstallationProgress.Subscribe([this](int percent) {
    m_Deadline = m_Frames.Time() + SilenceTimeoutInSeconds;
    // Reports of 40, 40 and 35 raise one event, though each of them has extended the deadline.
    if (percent <= m_FirmwareProgress) return;
    m_FirmwareProgress = percent;
    InstallerProgressChanged(percent);
  });
  if (!m_Host.InstallSystemUpdateForOrvoRud(path)) throw UpdateError("The host did not start the system update");
  co_await Until([this] { return m_FirmwareProgress >= 100 || m_Frames.Time() >= m_Deadline; });
  // The wait ends on either condition, so the progress decides: 100 percent counts even if the
  // deadline has passed as well.
  if (m_FirmwareProgress < 100) throw UpdateError("The host did not report the progress of the system update in time");
}

Routine RudPackageInstaller::InstallApplications(Packages packages) {
  if (QFileInfo::exists(m_Folder.MarkerPath())) throw InstallationEnded{Result::AlreadyInstalled};
  // Must come before the loops: replacing the running application can end this process, and a
  // later line might not be reached.
  WriteFileSafely(m_Folder.MarkerPath(), QByteArray());
  Log::Info(MODULE, u"Checking dependencies for app update");
  // Goes through the whole list before the first application is installed, so a dependency missing
  // from both bundle and system stops everything early.
  for (GraphPackage const& package : packages) {
    if (package.IsInBundle || package.IsInstalled(m_Host)) continue;
    Log::Error(MODULE, u"Dependency on {0} {1} is not installed on the system nor is it available in bundle",
               package.Id, package.Version);
    throw InstallationEnded{Result::DependencyMissing};
  }
  for (GraphPackage const& package : packages) {
    if (!package.IsInBundle || package.Type != BundlePackageType::Application) continue;
    Routine installing = InstallApplication(package);
    co_await installing;
  }
}

Routine RudPackageInstaller::InstallApplication(GraphPackage package) {
  // The check in InstallApplications leaves out bundled dependencies. Applications among them have
  // had their turn by now, and the host is asked whether the needed version is really there.
  for (GraphPackage const& dependency : package.Dependencies) {
    if (dependency.IsInstalled(m_Host)) continue;
    Log::Error(MODULE, u"Package {0} {1} has a dependency on {2} {3} that is not fulfilled, aborting", package.Id,
               package.Version, dependency.Id, dependency.Version);
    throw InstallationEnded{Result::DependencyMissing};
  }
  Log::Info(MODULE, u"Updating installed package {0} from {1} to {2}", package.Id,
            package.GetInstalledVersion(m_Host).toString(), package.Version);
  // Being up to date is no failure: the caller goes on with the next package.
  if (!package.IsUpdate(m_Host, m_IsDeveloperMode())) {
    Log::Info(MODULE, u"Installed version is already up to date");
    co_return;
  }

  QString const path = FileOf(package);
  // Declared before the subscription whose handler refers to it, and so destroyed after it.
  std::optional<int> status;
  Subscription const finished = m_Host.InstallationFinished.Subscribe([&status](int reported) {
    // The first report counts: after 0, a later 5 changes nothing.
    if (!status) status = reported;
  });
  Log::Info(MODULE, u"Installing {0}", package.Id);
  m_Deadline = m_Frames.Time() + SilenceTimeoutInSeconds;
  if (m_Host.InstallApkForOrvoRud(path)) {
    co_await Until([this, &status] { return status.has_value() || m_Frames.Time() >= m_Deadline; });
  }
  // An optional without a value is not equal to 0, so a refused start and a timeout both get past
  // this line and are logged with the code none.
  if (status == 0) co_return;
  Log::Error(MODULE, u"App installation failed with code: {0}", status ? QString::number(*status) : QString("none"));
  throw InstallationEnded{Result::AppInstallationFailed};
}

}  // namespace Kavrel::Orvo
