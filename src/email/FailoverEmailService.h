#pragma once

#include <vector>

#include "email/IEmailService.h"

namespace Kavrel::Orvo {

// Tries those services that are set up, in order, until one has sent the message. Reports the last failure. Needs at
// least one service.
class FailoverEmailService : public IEmailService {
 public:
  static constexpr char const* MODULE = "FailoverEmailService";

  explicit FailoverEmailService(std::vector<IEmailService*> services) : m_Services(std::move(services)) {}

  bool IsSetUp() const override;
  qint64 AttachmentsSizeLimit() const override;
  bool IsValidEmail(QString const& address) const override;
  std::unique_ptr<IEmailOperation> SendEmailAsync(EmailMessage const& message, Handler handler) override;

 private:
  std::vector<IEmailService*> m_Services;
};

}  // namespace Kavrel::Orvo
