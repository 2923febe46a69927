#pragma once

#include "gui/dialogs/sidebar/SidebarMenuVM.h"
#include "system/info/SoftwareListVM.h"

namespace Kavrel::Orvo {

struct SettingsServices;

// The system page: versions, sending the logs, updates and the switches of the hidden modes.
class SystemInfoVM : public SideMenuItemBase {
  Q_OBJECT
  VIEW("Orvo/System/SystemInfo.qml")
  NOTIFIED_READONLY(QString, Version)
  NOTIFIED_READONLY(QString, UiToolkitVersion)
  NOTIFIED_READONLY(QString, GitCommit)
  // Switching a mode on asks for its own code first, so that one mode does not open the others.
  Q_PROPERTY(bool IsDeveloperMode READ IsDeveloperMode WRITE SetIsDeveloperMode NOTIFY ModesChanged)
  Q_PROPERTY(bool IsService READ IsService WRITE SetIsService NOTIFY ModesChanged)
  Q_PROPERTY(bool IsBeta READ IsBeta WRITE SetIsBeta NOTIFY ModesChanged)
  Q_PROPERTY(bool ShowConfigBlock READ ShowConfigBlock NOTIFY ModesChanged)
  Q_PROPERTY(Kavrel::Orvo::SoftwareListVM* Software READ Software CONSTANT)
  NOTIFIED_READONLY(bool, IsPackingLogs)
  COMMAND(ShareLogCommand, [this] {
    if (!IsPackingLogs()) m_Routines.Start(ShareLogs());
  })
  COMMAND(OpenDetectorUpdateCommand, [this] { OpenDetectorUpdate(); })

 public:
  static constexpr char const* MODULE = "SystemInfoVM";

  explicit SystemInfoVM(SettingsServices& services);

  void OnEnter() override;
  void OnExit() override;

  bool IsDeveloperMode() const;
  void SetIsDeveloperMode(bool value);
  bool IsService() const;
  void SetIsService(bool value);
  bool IsBeta() const;
  void SetIsBeta(bool value);
  bool ShowConfigBlock() const { return IsDeveloperMode() || IsService() || IsBeta(); }
  Q_SIGNAL void ModesChanged();

  SoftwareListVM* Software() { return &m_Software; }

 private:
  void SwitchMode(bool value, char const* codeId, std::function<void(bool)> const& set);
  Routine ShareLogs();
  void OpenDetectorUpdate();

  SettingsServices& m_Services;
  SoftwareListVM m_Software;
  Routines m_Routines;
};

}  // namespace Kavrel::Orvo
