/*
 * Mirrors the state of the cloud facade in properties and drives pairing while the page is shown.
 * Facade events lead to Update, which copies the state and then starts a pairing, or cancels it
 * and reads the account. A failed run comes back to Update after a pause. Only the menu
 * description is refreshed outside this cycle, by a subscription made in the constructor.
 */
#include "system/cloud/CirraneConnectionSettingsVM.h"

#include <QTime>

#include "cloud/client/PairingService.h"
#include "foundation/Log.h"
#include "gui/dialogs/popups/DialogBuilder.h"

namespace Kavrel::Orvo {

CirraneConnectionSettingsVM::CirraneConnectionSettingsVM(ICirraneFacade& cloud, FrameLoop& frames, PopupStack& popups)
    : SideMenuItemBase("Cirrane", "Icon.Settings.Cloud", "Settings_Cirrane_Cirrane"),
      m_Cloud(cloud),
      m_Popups(popups),
      m_PairingChanged(cloud.PairingStatusChanged.Subscribe([this] { RefreshDescription(); })),
      m_Routines(frames) {}

QString CirraneConnectionSettingsVM::Description() const {
  return m_Popups.Texts[!m_Cloud.IsSetUp()   ? "Settings_Cirrane_NotSetUp"
                        : m_Cloud.IsPaired() ? "Settings_Cirrane_Paired"
                                             : "Settings_Cirrane_NotPaired"];
}

void CirraneConnectionSettingsVM::OnEnter() {
  m_Cloud.StartAsync(true);
  WhileShown(*this, "IsPaired", [this] { Log::Info(MODULE, u"IsPaired changed to {0}", IsPaired()); });
  WhileShown(*this, "IsConnected", [this] { Log::Info(MODULE, u"IsConnected changed to {0}", IsConnected()); });
  WhileShown(m_Cloud.ConnectionStatusChanged, [this] { Update(); });
  WhileShown(m_Cloud.PairingStatusChanged, [this] { Update(); });
  WhileShown(m_Cloud.Organization.NameChanged, [this] { SetOrganizationName(m_Cloud.Organization.Name); });
  // Without a pairing service the page shows the state only.
  if (Cirrane::PairingService* const pairing = m_Cloud.PairingService()) {
    WhileShown(pairing->PairingInfoReceived, [this](auto const& credentials) { SetCode(credentials.UserCode); });
    WhileShown(pairing->RemainingTimeChanged, [this](double seconds) {
      // Fractions are cut off, so 299.8 seconds show as "04:59". Hours would be dropped.
      SetCodeValidFor(QTime(0, 0).addSecs(static_cast<int>(seconds)).toString("mm:ss"));
    });
    WhileShown(pairing->PairingFailed, [this] { m_Routines.Start(RetryPairing()); });
  }
  // The events report changes only, so the state at entry is read here.
  Update();
}

void CirraneConnectionSettingsVM::OnExit() {
  // Comes first, or a waiting RetryPairing could start a new run after the cancel.
  m_Routines.StopAll();
  if (Cirrane::PairingService* const pairing = m_Cloud.PairingService()) pairing->CancelPairing();
  SetCode({});
  SideMenuItemBase::OnExit();
}

void CirraneConnectionSettingsVM::Update() {
  SetIsSetUp(m_Cloud.IsSetUp());
  SetIsConnecting(m_Cloud.IsConnecting());
  SetIsConnected(m_Cloud.ConnectionStatus() != Cirrane::ConnectionStatus::NotConnected);
  SetIsAuthorized(m_Cloud.ConnectionStatus() == Cirrane::ConnectionStatus::Authorized);
  SetIsPaired(m_Cloud.IsPaired());
  SetIsPairingStored(m_Cloud.IsPairingStored());
  SetOrganizationName(m_Cloud.Organization.Name);
  if (!IsPaired()) SetClientName({});

  // Ends a waiting retry or account read, so repeated updates do not pile them up.
  m_Routines.StopAll();
  Cirrane::PairingService* const pairing = m_Cloud.PairingService();
  if (!pairing) return;
  if (IsConnected() && !IsPaired()) return pairing->StartPairingAsync();
  pairing->CancelPairing();
  SetCode({});
  // Authorized implies connected, and the unpaired case has returned above, so the account is read
  // only when paired.
  if (IsAuthorized()) m_Routines.Start(ShowAccount());
}

Routine CirraneConnectionSettingsVM::ShowAccount() {
  try {
    // Lives in the coroutine frame, so the reference stays valid across the wait.
    Cirrane::AccountInfo account;
    co_await m_Cloud.GetAccountInfoAsync(account);
    SetClientName(account.PairingInfo.Name);
  } catch (std::exception const& error) {
    Log::Error(MODULE, u"Could not read the account: {0}", error.what());
  }
}

Routine CirraneConnectionSettingsVM::RetryPairing() {
  SetCode({});
  co_await Seconds(RetryPause);
  // Goes through Update because connection or pairing may have changed during the pause.
  Update();
}

// The handler captures the facade and not this object, so it does not depend on the page still
// existing.
void CirraneConnectionSettingsVM::AskToUnpair() {
  ConfirmDialogBuilder(m_Popups, Yes::Deletes)
      .Title(m_Popups.Texts["Settings_Cirrane_Unpair_Title"])
      .Message(m_Popups.Texts["Settings_Cirrane_Unpair_Body"])
      .OnOk([&cloud = m_Cloud](Dialog&) {
        Log::Info(MODULE, u"Unpairing");
        cloud.Unpair();
      })
      .Show();
}

}  // namespace Kavrel::Orvo
