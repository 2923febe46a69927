/*
 * Fills the list of software updates and the list of installed applications. Refresh starts two
 * independent searches, one for bundles and one for online releases, and each result replaces only
 * rows of its own kind, so they may arrive in either order. Installing a bundle asks the user
 * first and then hands it to SoftwareUpdates, whose InstallationEnded event triggers another
 * Refresh.
 */
#include "system/info/SoftwareListVM.h"

#include <QFileInfo>

#include "foundation/ThreadHelper.h"
#include "gui/dialogs/popups/DialogBuilder.h"
#include "gui/files/FileServices.h"
#include "platform/Host.h"
#include "system/info/SoftwareUpdates.h"

namespace Kavrel::Orvo {

SoftwareListVM::SoftwareListVM(SoftwareUpdates& updates, FileServices& services)
    : m_OffersUpdates(updates.IsOffered()), m_Updates(updates), m_Services(services), m_Routines(services.Frames) {}

void SoftwareListVM::OnEnter() {
  // Rows survive leaving the page, so the applications are read once. If leaving stopped the
  // reading, the list is still empty and the next entry tries again.
  if (AvailableApps.Count() == 0) m_Routines.Start(AddPackages());
  if (!OffersUpdates()) return;
  WhileShown(m_Updates.InstallationEnded, [this] { Refresh(); });
  WhileShown(m_Updates.Releases.UpdatesAvailable, std::bind_front(&SoftwareListVM::AppCenterUpdatesAvailable, this));
  WhileShown(m_Updates.Releases.DownloadFailed, [this](OnlineUpdate&) {
    m_Services.ShowAlert("Update_DownloadFailed_Title", "Update_DownloadFailed_Body");
  });
  // Comes after the subscriptions, so that no early answer is missed.
  Refresh();
}

void SoftwareListVM::OnExit() {
  ViewModelBase::OnExit();
  m_Routines.StopAll();
}

void SoftwareListVM::Refresh() {
  // The new search sets IsSearching back to false in place of the stopped one.
  m_Routines.Stop(m_Search);
  m_Search = m_Routines.Start(RefreshSoftwareUpdatePackagesAsync());
  m_Updates.Releases.DoUpdate();
}

Routine SoftwareListVM::RefreshSoftwareUpdatePackagesAsync() {
  Log::Debug(MODULE, u"Getting list of available software update files");
  SetIsSearching(true);
  SoftwareBundleInfos bundles;
  try {
    co_await m_Updates.Bundles.GetSoftwareUpdatesAsync(bundles);
    // Old bundles go only after the search has succeeded, so a failed one leaves them listed.
    RemoveUpdates(false);
    int row = 0;
    // Inserting from row 0 keeps bundles A and B in order before a release R: A, B, R.
    for (auto const& bundle : bundles) AvailableUpdates.Insert(row++, std::make_unique<FileUpdateItemVM>(bundle));
  } catch (std::exception const& error) {
    Log::Exception(MODULE, error);
  }
  SetIsSearching(false);
}

void SoftwareListVM::AppCenterUpdatesAvailable(std::vector<OnlineUpdate*> const& releases) {
  RemoveUpdates(true);
  for (OnlineUpdate* const release : releases) AvailableUpdates.Add(std::make_unique<OnlineUpdateItemVM>(*release));
}

void SoftwareListVM::RemoveUpdates(bool isOnline) {
  // Runs backwards because a removal moves the later rows up, and those are already checked.
  for (int row = AvailableUpdates.Count() - 1; row >= 0; --row) {
    if (AvailableUpdates.At(row)->IsOnline() == isOnline) AvailableUpdates.RemoveAt(row);
  }
}

void SoftwareListVM::InstallSoftwareUpdate(UpdateItemVM* item) {
  if (auto const* const online = dynamic_cast<OnlineUpdateItemVM*>(item)) return InstallAppCenterUpdate(online->Model);
  auto const* const file = dynamic_cast<FileUpdateItemVM*>(item);
  // Also reached with a null item, as dynamic_cast then yields null.
  if (!file) return;
  // The handler holds the bundle and not the row, because a refresh may delete the row while the
  // dialog is open.
  ConfirmDialogBuilder(m_Services.Popups, Yes::IsHarmless)
      .Title(m_Services.Lexicon["Update_ConfirmDialog_Title"])
      .Message(Format(m_Services.Lexicon["Update_ConfirmDialog_Body"], file->Name()))
      .OnOk([&updates = m_Updates, bundle = file->Bundle](Dialog&) { updates.Install(bundle); })
      .Show();
}

void SoftwareListVM::InstallAppCenterUpdate(OnlineUpdate& release) {
  if (release.State() != OnlineUpdateState::Available) return m_Updates.Releases.Download(release);
  Log::Info(MODULE, u"Cannot install on this platform: {0}", release.Name);
}

Routine SoftwareListVM::AddPackages() {
  // Shared with the background job, which may still write to it after OnExit has stopped this
  // routine.
  auto const apps = std::make_shared<std::vector<InstalledApp>>();
  Routine listing = m_Services.Background.Finish([apps, &host = m_Services.Host] { *apps = host.GetActivityMeta(); });
  co_await listing;
  for (InstalledApp const& app : *apps) {
    if (app.PackageName.startsWith("com.android") || app.PackageName.startsWith("com.kavrel")) continue;
    auto row = std::make_unique<AndroidAppVM>();
    row->SetName(app.Name);
    row->SetPackage(app.PackageName);
    row->SetActivity(app.ActivityName);
    // An application without an icon file is still listed.
    if (QFileInfo(app.IconPath).isFile()) row->SetIcon(QUrl::fromLocalFile(app.IconPath));
    AvailableApps.Add(std::move(row));
  }
}

void SoftwareListVM::LogApplication(AndroidAppVM const* app) {
  if (!app) return Log::Error(MODULE, u"app is not an AndroidApp");
  Log::Info(MODULE, u"Application: {0}", app->Name());
}

}  // namespace Kavrel::Orvo
