#pragma once

#include <QPointer>

#include "updates/bundles/RudFileProvider.h"
#include "updates/bundles/RudPackageInstaller.h"
#include "updates/releases/AppCenterUpdateManager.h"

namespace Kavrel::Orvo {

class BlockingProgressVM;
class ConfigManager;
class IEncryptionService;
struct FileServices;

// The application's update services, with the windows that show an installation's progress and its failure. It outlives
// the system page, since an installation may be resumed at start-up and a download goes on after the page is closed.
class SoftwareUpdates {
 public:
  static constexpr char const* MODULE = "SoftwareUpdates";

  SoftwareUpdates(FileServices& services, ConfigManager& config, IEncryptionService& encryption);

  // False on a host that cannot install software; then no update is offered.
  bool IsOffered() const;
  void Install(SoftwareBundleInfo const& bundle);
  // At start-up: installs the applications that a system update has left.
  void Resume();

  Event<> InstallationEnded;

 private:
  void OnStateChanged(SoftwareInstallerState old, SoftwareInstallerState state);
  void OpenProgressWindow(char const* labelKey, bool canCancel);
  void CloseProgressWindow();
  void OnEnded(SoftwareInstallationResult result);

  FileServices& m_Services;
  RudFileProvider m_Provider;
  RudPackageInstaller m_Installer;
  std::stop_source m_Cancellation;
  QPointer<BlockingProgressVM> m_Window;
  std::vector<Subscription> m_Subscriptions;

 public:
  SoftwareBundleService const Bundles{{&m_Provider}, m_Installer};
  AppCenterUpdateManager Releases;
};

}  // namespace Kavrel::Orvo
