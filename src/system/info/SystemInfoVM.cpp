#include "system/info/SystemInfoVM.h"

#include "configuration/AccessCodes.h"
#include "foundation/ThreadHelper.h"
#include "foundation/VersionInfo.h"
#include "gui/dialogs/input/GenericNumericInput.h"
#include "gui/files/FileServices.h"
#include "gui/files/mail/SendFeedbackVM.h"
#include "persistence/files/ZipFileService.h"
#include "persistence/session/SessionManager.h"
#include "system/settings/SettingsServices.h"

namespace Kavrel::Orvo {

SystemInfoVM::SystemInfoVM(SettingsServices& services)
    : SideMenuItemBase("System", "Icon.Settings.Info", "Settings_SystemInfo"),
      m_Version(VersionInfo::BundleVersionName() + " (" + VersionInfo::BundleVersionCode() + ')'),
      m_UiToolkitVersion(VersionInfo::UiToolkitVersion()),
      m_GitCommit(VersionInfo::Commit()),
      m_Services(services),
      m_Software(services.Updates, services.Files),
      m_Routines(services.Files.Frames) {
  connect(&services.Sessions, &SessionManager::IsDeveloperModeChanged, this, &SystemInfoVM::ModesChanged);
  connect(&services.Sessions, &SessionManager::IsServiceChanged, this, &SystemInfoVM::ModesChanged);
  connect(&services.Files.Settings, &SettingsManager::IsBetaChanged, this, &SystemInfoVM::ModesChanged);
}

void SystemInfoVM::OnEnter() { m_Software.OnEnter(); }

void SystemInfoVM::OnExit() {
  SideMenuItemBase::OnExit();
  m_Software.OnExit();
  m_Routines.StopAll();
  SetIsPackingLogs(false);
}

bool SystemInfoVM::IsDeveloperMode() const { return m_Services.Sessions.IsDeveloperMode(); }
bool SystemInfoVM::IsService() const { return m_Services.Sessions.IsService(); }
bool SystemInfoVM::IsBeta() const { return m_Services.Files.Settings.IsBeta(); }

void SystemInfoVM::SetIsDeveloperMode(bool value) {
  SwitchMode(value, AccessCodes::DevelopmentModeCode,
             std::bind_front(&SessionManager::SetIsDeveloperMode, &m_Services.Sessions));
}

void SystemInfoVM::SetIsService(bool value) {
  SwitchMode(value, AccessCodes::ServiceModeCode, std::bind_front(&SessionManager::SetIsService, &m_Services.Sessions));
}

void SystemInfoVM::SetIsBeta(bool value) {
  SwitchMode(value, AccessCodes::BetaModeCode,
             std::bind_front(&SettingsManager::SetIsBeta, &m_Services.Files.Settings));
}

void SystemInfoVM::SwitchMode(bool value, char const* codeId, std::function<void(bool)> const& set) {
  if (!value) return set(false);
  auto const check = [&services = m_Services, codeId, set](int code) {
    if (AccessCodes::IsCode(services.Config, services.Encryption, codeId, code)) set(true);
  };
  GenericNumericInput::Dialog(m_Services.Files.Popups, check, m_Services.Lexicon["MainMenu_EnterCode"],
                              m_Services.Lexicon["MainMenu_SubmitCode"]);
}

// The logs are packed each time, so that they include the error that the user has just seen.
Routine SystemInfoVM::ShareLogs() {
  FileServices& files = m_Services.Files;
  QString const archive = files.Storage.GetPath(Location::Root) + "/logFiles.zip";
  Routine packing =
      files.Background.Finish([archive, logs = Log::GetLogFiles(), limit = files.Email.AttachmentsSizeLimit()] {
        CreateZipFile(archive, logs, limit);
      });
  SetIsPackingLogs(true);
  try {
    co_await packing;
    if (files.Email.IsSetUp())
      files.Popups.Show(std::make_unique<SendFeedbackVM>(files, QStringList(archive)));
    else
      files.Sharing.ShareLogs({archive});
  } catch (std::exception const& error) {
    Log::Exception(MODULE, error);
    files.ShowAlert("Settings_System_SendLogs", "Settings_System_SendLogs_Failed");
  }
  SetIsPackingLogs(false);
}

void SystemInfoVM::OpenDetectorUpdate() { m_Services.OpenDetectorUpdate(); }

}  // namespace Kavrel::Orvo
