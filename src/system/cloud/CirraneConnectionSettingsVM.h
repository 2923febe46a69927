#pragma once

#include "gui/dialogs/sidebar/SidebarMenuVM.h"
#include "platform/Routine.h"

namespace Kavrel::Orvo {

class ICirraneFacade;
class PopupStack;

// The cloud page of the settings. While it is shown, connected and not paired, it runs a pairing and shows its code.
class CirraneConnectionSettingsVM : public SideMenuItemBase {
  Q_OBJECT
  VIEW("Orvo/System/CirraneConnectionSettings.qml")
  NOTIFIED_READONLY(bool, IsSetUp)
  NOTIFIED_READONLY(bool, IsConnecting)
  NOTIFIED_READONLY(bool, IsConnected)
  // The service has accepted the display unit.
  NOTIFIED_READONLY(bool, IsAuthorized)
  NOTIFIED_READONLY(bool, IsPaired)
  NOTIFIED_READONLY(bool, IsPairingStored)
  // Empty unless the service is waiting for it.
  NOTIFIED_READONLY(QString, Code)
  NOTIFIED_READONLY(QString, CodeValidFor)  // "04:59"
  NOTIFIED_READONLY(QString, ClientName)
  NOTIFIED_READONLY(QString, OrganizationName)
  COMMAND(UnpairCommand, [this] { AskToUnpair(); })

 public:
  static constexpr char const* MODULE = "CirraneConnectionSettingsVM";
  static constexpr double RetryPause = 5;  // seconds after a failed pairing run

  CirraneConnectionSettingsVM(ICirraneFacade& cloud, FrameLoop& frames, PopupStack& popups);

  QString Description() const override;
  void OnEnter() override;
  void OnExit() override;

 private:
  void Update();
  void AskToUnpair();
  Routine ShowAccount();
  Routine RetryPairing();

  ICirraneFacade& m_Cloud;
  PopupStack& m_Popups;
  Subscription m_PairingChanged;  // the menu shows the description also while another page is selected
  Routines m_Routines;
};

}  // namespace Kavrel::Orvo
