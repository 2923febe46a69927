/*
 * Takes a bundle through its installation: battery and space checks, copy into the work folder,
 * signature check and unpacking, then the firmware or the applications. InstallAsync and
 * ResumeInstallationAsync both hand their steps to Run, which turns the way they end into one
 * result, goes back to Ready and calls the handler. m_State is what keeps a second installation
 * out. Copying and unpacking run on workers, which get copies of the folder and the key. A
 * resumption skips the copy but checks and unpacks the bundle again.
 */
#include "updates/bundles/RudPackageInstaller.h"

#include <QFileInfo>

#include "foundation/ThreadHelper.h"
#include "platform/EnumName.h"
#include "platform/Files.h"
#include "platform/Host.h"
#include "updates/bundles/BundleSignature.h"

namespace Kavrel::Orvo {

RudPackageInstaller::RudPackageInstaller(FrameLoop& frames, ThreadHelper& background, Host& host, QString const& folder,
                                         QByteArray publicKeyPem, std::function<bool()> isDeveloperMode)
    : m_Frames(frames),
      m_Background(background),
      m_Host(host),
      m_Folder(folder),
      m_PublicKey(std::move(publicKeyPem)),
      m_IsDeveloperMode(std::move(isDeveloperMode)),
      m_Routines(frames) {}

void RudPackageInstaller::InstallAsync(SoftwareBundleInfo const& bundle, std::stop_token cancellation, Handler done) {
  if (RefuseWhileBusy(done)) return;
  m_Routines.Start(Run(Install(bundle.Path, std::move(cancellation)), Result::BundleInstallationFailed, done));
}

void RudPackageInstaller::ResumeInstallationAsync(Handler done) {
  if (RefuseWhileBusy(done)) return;
  m_Routines.Start(Run(Resume(), Result::AppInstallationFailed, done));
}

// A refused caller gets InstallerBusy through its own handler before its call returns; the running
// installation is not affected.
bool RudPackageInstaller::RefuseWhileBusy(Handler const& done) const {
  if (m_State == SoftwareInstallerState::Ready) return false;
  Log::Error(MODULE, u"Attempting to start a new system update, but an update is already in progress with state {0}",
             EnumName(m_State));
  done(Result::InstallerBusy);
  return true;
}

Routine RudPackageInstaller::Run(Routine steps, Result failure, Handler done) {
  Result result = Result::Success;
  try {
    co_await steps;
  } catch (InstallationEnded const& end) {
    result = end.Result;
  } catch (std::exception const& error) {
    Log::Exception(MODULE, error);
    result = failure;
  }
  Log::Info(MODULE, u"Installation ended: {0}", EnumName(result));
  // Ready comes before the handler, so that the handler can start another installation without
  // being refused.
  SetState(SoftwareInstallerState::Ready);
  done(result);
}

void RudPackageInstaller::SetState(SoftwareInstallerState state) {
  Log::Debug(MODULE, u"Changing state from {0} to {1}", EnumName(m_State), EnumName(state));
  SoftwareInstallerState const old = std::exchange(m_State, state);
  InstallerStateChanged(old, state);
}

Routine RudPackageInstaller::Install(QString path, std::stop_token cancellation) {
  Log::Debug(MODULE, u"Starting system update with path {0}", path);
  // Comes before Recreate, so a refusal here leaves the previous content of the work folder alone.
  CheckBatteryAndSpace();
  SetState(SoftwareInstallerState::CopyingFilesInProgress);
  try {
    co_await CopySoftwarePackage(path, cancellation);
  } catch (FileError const& error) {
    Log::Exception(MODULE, error);
    QFile::remove(m_Folder.InfoFilePath());  // nothing to resume
    throw InstallationEnded{Result::CopyingFileFailed};
  }

  Log::Info(MODULE, u"Starting bundle installation");
  Packages const packages = LoadPackages();
  SetState(SoftwareInstallerState::SystemUpdateInProgress);
  GraphPackage const* const firmware = FindFirmwareUpdate(packages);
  Routine installing = firmware ? InstallFirmware(*firmware) : InstallApplications(packages);
  co_await installing;
}

Routine RudPackageInstaller::Resume() {
  m_Folder.RenamePre833UpdateDirectory();
  if (!QFileInfo::exists(m_Folder.InfoFilePath())) throw InstallationEnded{Result::NothingToInstall};
  // Must be tested before Unpack, which deletes the marker along with the other files.
  if (QFileInfo::exists(m_Folder.MarkerPath())) throw InstallationEnded{Result::AlreadyInstalled};
  Log::Info(MODULE, u"Resuming installation");
  SetState(SoftwareInstallerState::SystemUpdateInProgress);
  // The unpacked files may have been changed since they were checked.
  Routine unpacking = Unpack(m_Folder.FindBundle());
  co_await unpacking;
  Routine installing = InstallApplications(LoadPackages());
  co_await installing;
}

void RudPackageInstaller::CheckBatteryAndSpace() const {
  auto const battery = m_Host.BatteryState();
  if (!battery) Log::Error(MODULE, u"The battery level is not known");
  if (battery) Log::Debug(MODULE, u"Battery level is {0}.", battery->Percent);
  if (!battery || battery->Percent < BatteryCapacityRequired) throw InstallationEnded{Result::BatteryCheckFailed};

  // The parent is asked, since the work folder itself need not exist yet.
  auto const free = m_Host.FreeSpace(QFileInfo(m_Folder.Path).path());
  if (!free) throw UpdateError("The free space is not known");
  Log::Debug(MODULE, u"Available sd card storage: {0}", *free / 1'000'000);
  // The division drops the remainder: 2,047,999,999 bytes count as 2047 and are refused,
  // 2,048,000,000 pass.
  if (*free / 1'000'000 < MinAvailableSpaceRequiredMb) throw InstallationEnded{Result::DiskSpaceCheckFailed};
}

Routine RudPackageInstaller::CopySoftwarePackage(QString path, std::stop_token cancellation) {
  QString const name = QFileInfo(path).fileName();
  QString const copy = m_Folder.Path + '/' + name;
  Routine preparing = m_Background.Finish([folder = m_Folder, signature = SignaturePathOf(path), copy] {
    folder.Recreate();
    QFileInfo const file(signature);
    // A missing or oversized signature is no error yet: it is left out, and Unpack then ends with
    // SignatureCheckFailed.
    if (file.isFile() && file.size() <= MaxSignatureSize) {
      WriteFileSafely(SignaturePathOf(copy), ReadFile(signature, MaxSignatureSize));
    }
  });
  co_await preparing;
  co_await CopyFile(path, copy, cancellation);
  Log::Debug(MODULE, u"Copy complete, unzipping");
  co_await Unpack(name);
  // A stop requested during the unpacking takes effect here, the last point before the state
  // becomes SystemUpdateInProgress.
  if (cancellation.stop_requested()) {
    QFile::remove(m_Folder.InfoFilePath());  // nothing to resume
    throw InstallationEnded{Result::Cancelled};
  }
}

Routine RudPackageInstaller::CopyFile(QString sourcePath, QString targetPath, std::stop_token cancellation) {
  // Shared with the worker, so that the files outlive a block in progress even if this routine is
  // destroyed.
  auto const source = std::make_shared<QFile>(sourcePath);
  auto const target = std::make_shared<QFile>(targetPath);
  if (!source->open(QIODevice::ReadOnly)) throw FileError(sourcePath, source->errorString());
  if (!target->open(QIODevice::WriteOnly)) throw FileError(targetPath, target->errorString());
  qint64 const length = source->size();
  // An empty source skips the loop, so the division by length below does not meet zero.
  while (target->pos() < length) {
    if (cancellation.stop_requested()) throw InstallationEnded{Result::Cancelled};
    // One block at a time, so that cancellation and progress get a turn in between: 50 MiB go as
    // 20, 20 and 10 MiB and report 40, 80 and 100. A short read merely adds a round.
    Routine copying = m_Background.Finish([source, target, size = std::min(CopyBlockSize, length - target->pos())] {
      QByteArray const block = source->read(size);
      if (block.isEmpty()) throw FileError(source->fileName(), source->errorString());
      // The flush brings a write error, such as a full disk, to light here, where it can still be
      // thrown.
      if (target->write(block) != block.size() || !target->flush()) {
        throw FileError(target->fileName(), target->errorString());
      }
    });
    co_await copying;
    InstallerProgressChanged(static_cast<int>(target->pos() * 100 / length));
  }
}

Routine RudPackageInstaller::Unpack(QString bundleName) {
  // Free space is measured after the copy, before the worker starts. If it is unknown, 0 is used,
  // and the first entry that is not empty ends in DiskSpaceCheckFailed.
  return m_Background.Finish(
      [folder = m_Folder, bundleName, key = m_PublicKey, free = m_Host.FreeSpace(m_Folder.Path).value_or(0)] {
        folder.Unpack(bundleName, key, free);
      });
}

}  // namespace Kavrel::Orvo
