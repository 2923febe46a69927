#include "gui/files/mail/SendFeedbackVM.h"

#include "gui/dialogs/popups/PopupStack.h"
#include "gui/files/FileServices.h"
#include "gui/files/mail/EmailViewVM.h"
#include "persistence/session/SessionManager.h"

namespace Kavrel::Orvo {

// The support reads English, whatever the user's language.
void SendFeedbackVM::Next() {
  auto page = std::make_unique<EmailViewVM>(m_Services, m_Files);
  page->SetIsFeedback(true);
  // Without a support address the user has to type one.
  page->SetShowAddressField(m_Services.Sessions.IsDeveloperMode() || m_Services.SupportAddress.isEmpty());
  page->SetEmailTitle(m_Services.Lexicon.GetText("Settings_SendFeedback_Title", "en-us"));
  page->SetTo(m_Services.SupportAddress);
  page->SetSubject("[Device] " + Type());
  page->SetBody(m_Services.Lexicon.GetText("Settings_SendFeedback_Body_" + Type(), "en-us"));
  page->HiddenBody = m_Services.SystemSummary;
  RequestClose();
  m_Services.Popups.Show(std::move(page));
}

}  // namespace Kavrel::Orvo
