#include "email/FailoverEmailService.h"

#include <algorithm>
#include <limits>

#include "foundation/Log.h"

namespace Kavrel::Orvo {
namespace {

class FailoverEmailOperation : public IEmailOperation {
 public:
  FailoverEmailOperation(std::vector<IEmailService*> services, EmailMessage message, IEmailService::Handler handler)
      : m_Services(std::move(services)), m_Message(std::move(message)), m_Handler(std::move(handler)) {
    TryNext();
  }

  void Abort() override { m_Attempts.back()->Abort(); }

 private:
  void TryNext() {
    IEmailService& service = *m_Services.at(m_Attempts.size());
    m_Attempts.push_back(service.SendEmailAsync(m_Message, [this](EmailResult const& result) { OnCompleted(result); }));
  }

  void OnCompleted(EmailResult const& result) {
    if (result.Outcome != EmailOutcome::Sent && result.Outcome != EmailOutcome::Cancelled) {
      Log::Error(FailoverEmailService::MODULE, u"Failed to send mail:{0}", result.Error);
      if (m_Attempts.size() < m_Services.size()) return TryNext();
    }
    if (m_Handler) m_Handler(result);
  }

  std::vector<IEmailService*> m_Services;
  EmailMessage m_Message;
  IEmailService::Handler m_Handler;
  std::vector<std::unique_ptr<IEmailOperation>> m_Attempts;
};

}  // namespace

bool FailoverEmailService::IsSetUp() const { return std::ranges::any_of(m_Services, &IEmailService::IsSetUp); }

qint64 FailoverEmailService::AttachmentsSizeLimit() const {
  qint64 limit = std::numeric_limits<qint64>::max();
  for (IEmailService const* const service : m_Services) limit = std::min(limit, service->AttachmentsSizeLimit());
  return limit;
}

bool FailoverEmailService::IsValidEmail(QString const& address) const {
  return std::ranges::all_of(m_Services, [&](IEmailService const* service) { return service->IsValidEmail(address); });
}

std::unique_ptr<IEmailOperation> FailoverEmailService::SendEmailAsync(EmailMessage const& message, Handler handler) {
  std::vector<IEmailService*> services;
  std::ranges::copy_if(m_Services, std::back_inserter(services), &IEmailService::IsSetUp);
  if (services.empty()) services = m_Services;  // the last one says that it is not set up
  return std::make_unique<FailoverEmailOperation>(std::move(services), message, std::move(handler));
}

}  // namespace Kavrel::Orvo
