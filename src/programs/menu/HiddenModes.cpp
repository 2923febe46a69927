#include "programs/menu/HiddenModes.h"

#include "configuration/AccessCodes.h"
#include "configuration/SettingsManager.h"
#include "foundation/texts/Lexicon.h"
#include "gui/dialogs/Dialogs.h"
#include "gui/dialogs/input/GenericNumericInput.h"
#include "persistence/session/SessionManager.h"
#include "platform/FrameLoop.h"

namespace Kavrel::Orvo::Menu {

void HiddenModes::Click() {
  double const now = m_Services.Frames.Time();
  if (!m_FirstClick || now - *m_FirstClick > ClickTime) {
    m_FirstClick = now;
    m_ClickCount = 0;
  }
  if (++m_ClickCount < Clicks) return;
  m_FirstClick.reset();
  SessionManager& sessions = m_Services.Sessions;
  if (sessions.IsDeveloperMode()) return sessions.SetIsDeveloperMode(false);
  if (sessions.IsService()) return sessions.SetIsService(false);
  GenericNumericInput::Dialog(
      m_Services.Dialogs.Popups, [modes = *this](int code) mutable { modes.CheckAccessCode(code); },
      m_Services.Lexicon["MainMenu_EnterCode"], m_Services.Lexicon["MainMenu_SubmitCode"]);
}

void HiddenModes::CheckAccessCode(int code) {
  using namespace AccessCodes;
  auto const opens = [&](char const* id) { return IsCode(m_Services.Config, m_Services.Encryption, id, code); };
  if (opens(BetaModeCode)) m_Services.Settings.SetIsBeta(true);
  if (opens(ServiceModeCode)) m_Services.Sessions.SetIsService(true);
  if (opens(DevelopmentModeCode)) m_Services.Sessions.SetIsDeveloperMode(true);
}

}  // namespace Kavrel::Orvo::Menu
