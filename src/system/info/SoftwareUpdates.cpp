/*
 * Runs bundle installations and shows their course in popups. Install and Resume both hand over to
 * the installer, whose state changes open and close a single progress window and whose result ends
 * in OnEnded. That shows an alert for a failure and then raises InstallationEnded. The constructor
 * also sets up the source of online releases from the configuration.
 */
#include "system/info/SoftwareUpdates.h"

#include <QStandardPaths>

#include "configuration/EncryptionService.h"
#include "foundation/Log.h"
#include "gui/controls/progress/BlockingProgressVM.h"
#include "gui/dialogs/popups/PopupStack.h"
#include "gui/files/FileServices.h"
#include "persistence/session/SessionManager.h"

namespace Kavrel::Orvo {
namespace {

// Null for a result that is no failure.
char const* FailureKey(SoftwareInstallationResult result) {
  using enum SoftwareInstallationResult;
  // There is no default, so the compiler can warn about a result without a case.
  switch (result) {
    case DependencyMissing:
      return "OrvoRudUpdater_GetCompleteInstall_Dialog_Body";
    case BatteryCheckFailed:
      return "OrvoRudUpdater_BatteryCheckFailed_Body";
    case DiskSpaceCheckFailed:
      return "OrvoRudUpdater_SDCardFull_Dialog_Body";
    case CopyingFileFailed:
      return "OrvoRudUpdater_CopyingFilesFailed_Dialog_Body";
    case BundleInstallationFailed:
    case AppInstallationFailed:
      return "OrvoRudUpdater_SystemUpdateFailed_Dialog_Body";
    case BundleConfigurationError:
      return "OrvoRudUpdater_BundleIncomplete_Dialog_Body";
    case SignatureCheckFailed:
      return "OrvoRudUpdater_SignatureCheckFailed_Dialog_Body";
    case Success:
    case AlreadyInstalled:
    case NothingToInstall:
    case InstallerBusy:
    case Cancelled:
      break;
  }
  return nullptr;
}

}  // namespace

// Developer mode is passed as a function, so it can be asked when needed instead of being fixed at
// start. The functions refer to the services, which must outlive this object.
SoftwareUpdates::SoftwareUpdates(FileServices& services, ConfigManager& config, IEncryptionService& encryption)
    : m_Services(services),
      m_Provider(services.Background, services.Storage, services.Host,
                 [&services] { return services.Sessions.IsDeveloperMode(); }),
      m_Installer(services.Frames, services.Background, services.Host, services.Storage.GetPath(Location::Root),
                  config.LoadConfig("updates.public_key").toLatin1(),
                  [&services] { return services.Sessions.IsDeveloperMode(); }),
      Releases(services.Frames, services.Background, services.Host,
               {config.LoadConfig("updates.base_address").trimmed(),
                LoadSecret(config, encryption, "updates.api_token").trimmed(),
                QStandardPaths::writableLocation(QStandardPaths::CacheLocation) + "/releases"}) {
  m_Subscriptions.push_back(
      m_Installer.InstallerStateChanged.Subscribe(std::bind_front(&SoftwareUpdates::OnStateChanged, this)));
  m_Subscriptions.push_back(m_Installer.InstallerProgressChanged.Subscribe([this](int percent) {
    // Progress may arrive when no window is open, for example after the user has cancelled.
    if (m_Window) m_Window->SetProgress(percent);
  }));
}

bool SoftwareUpdates::IsOffered() const { return m_Services.Host.CanInstallSoftware(); }

void SoftwareUpdates::Install(SoftwareBundleInfo const& bundle) {
  // A stop source stays stopped for good, so without a new one an installation after a cancelled
  // one would begin as cancelled. While a window is open the source is kept, because the running
  // installation holds its token.
  if (!m_Window) m_Cancellation = {};
  m_Installer.InstallAsync(bundle, m_Cancellation.get_token(), std::bind_front(&SoftwareUpdates::OnEnded, this));
}

void SoftwareUpdates::Resume() {
  // Passes no token, so the abort command does not reach a resumed installation.
  if (IsOffered()) m_Installer.ResumeInstallationAsync(std::bind_front(&SoftwareUpdates::OnEnded, this));
}

void SoftwareUpdates::OnStateChanged(SoftwareInstallerState old, SoftwareInstallerState state) {
  Log::Debug(MODULE, u"SoftwarePackageService changed state from {0} to {1}", EnumName(old), EnumName(state));
  // Every change closes the old window and only two states open another, so the remaining states
  // show none.
  CloseProgressWindow();
  if (state == SoftwareInstallerState::CopyingFilesInProgress) {
    OpenProgressWindow("OrvoRudUpdater_CopyingFilesInProgress", true);
  } else if (state == SoftwareInstallerState::SystemUpdateInProgress) {
    OpenProgressWindow("OrvoRudUpdater_SystemUpdateInProgress", false);
  }
}

void SoftwareUpdates::OpenProgressWindow(char const* labelKey, bool canCancel) {
  auto window = std::make_unique<BlockingProgressVM>();
  window->SetLabel(m_Services.Lexicon[labelKey]);
  window->SetCanCancel(canCancel);
  if (canCancel) {
    auto* const abort = new DelegateCommand([this] {
      // The window closes at once and does not wait for the installer to react.
      m_Cancellation.request_stop();
      CloseProgressWindow();
    });
    // The parent deletes the command together with the window.
    abort->setParent(window.get());
    window->SetAbortCommand(abort);
  }
  // The pointer is taken before the move, since the popup stack then owns the window. It must be
  // cleared when the window closes.
  m_Window = window.get();
  m_Services.Popups.Show(std::move(window));
}

void SoftwareUpdates::CloseProgressWindow() {
  // Cleared before the request, so a nested call finds null and does not close the window twice.
  if (auto const window = std::exchange(m_Window, nullptr)) window->RequestClose();
}

void SoftwareUpdates::OnEnded(SoftwareInstallationResult result) {
  if (char const* const key = FailureKey(result)) {
    m_Services.ShowAlert("OrvoRudUpdater_SystemUpdateFailed_Dialog_Title", key);
  }
  // Raised after success and cancellation too, so that listeners can read the updates again.
  InstallationEnded();
}

}  // namespace Kavrel::Orvo
