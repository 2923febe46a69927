/*
 * Declares a view model that owns two row models and hands them to the view as base pointers.
 * Commands pass a row as a QVariant, which converts to null if it holds another type, so the
 * handlers check for that.
 */
#pragma once

#include "gui/framework/ObjectListModel.h"
#include "system/info/SystemInfoRows.h"

namespace Kavrel::Orvo {

class SoftwareUpdates;
struct FileServices;

// The part of the system page that lists software updates and the other applications.
class SoftwareListVM : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  // False on a host that cannot install software.
  NOTIFIED_READONLY(bool, OffersUpdates)
  NOTIFIED_READONLY(bool, IsSearching)
  // Bundles first, then releases.
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* AvailableUpdates READ GetAvailableUpdates CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* AvailableApps READ GetAvailableApps CONSTANT)
  COMMAND(RefreshCommand, [this] { Refresh(); })
  // These take a row.
  COMMAND(InstallCommand, [this](QVariant const& row) { InstallSoftwareUpdate(row.value<UpdateItemVM*>()); })
  COMMAND(LaunchApplication, [this](QVariant const& row) { LogApplication(row.value<AndroidAppVM*>()); })

 public:
  // Log entries appear under this name, which differs from the class name.
  static constexpr char const* MODULE = "SystemInfoVM";

  SoftwareListVM(SoftwareUpdates& updates, FileServices& services);

  void OnEnter() override;
  void OnExit() override;

  ObjectListModel<UpdateItemVM> AvailableUpdates;
  ObjectListModel<AndroidAppVM> AvailableApps;

 private:
  // The address of a member does not change, which is what lets the property be CONSTANT.
  ObjectListModelBase* GetAvailableUpdates() { return &AvailableUpdates; }
  ObjectListModelBase* GetAvailableApps() { return &AvailableApps; }
  void Refresh();
  Routine RefreshSoftwareUpdatePackagesAsync();
  void AppCenterUpdatesAvailable(std::vector<OnlineUpdate*> const& releases);
  // True removes the releases, false the bundles; the other kind stays.
  void RemoveUpdates(bool isOnline);
  void InstallSoftwareUpdate(UpdateItemVM* item);
  void InstallAppCenterUpdate(OnlineUpdate& release);
  Routine AddPackages();
  static void LogApplication(AndroidAppVM const* app);

  SoftwareUpdates& m_Updates;
  FileServices& m_Services;
  // Names the latest bundle search, so that Refresh can stop it before starting the next.
  Routines::Handle m_Search = 0;
  // Declared last and so destroyed first, while the lists that its routines fill still exist.
  Routines m_Routines;
};

}  // namespace Kavrel::Orvo
