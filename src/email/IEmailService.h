#pragma once

#include <QStringList>
#include <functional>
#include <memory>

namespace Kavrel::Orvo {

struct EmailMessage {
  QStringList FilePaths;
  QString Subject;
  QStringList To;  // each receiver gets a message of their own
  QString Body;
};

enum class EmailOutcome { Sent, Cancelled, NotSetUp, TooLarge, NoConnection, NotTrusted, Failed };

struct EmailResult {
  EmailOutcome Outcome;
  QString Error{};       // never contains the key
  qint64 TotalSize = 0;  // bytes of attachments that are TooLarge
};

// One sending. Destroying it aborts it, without a completion.
class IEmailOperation {
 public:
  virtual ~IEmailOperation() = default;
  // Completes as Cancelled before it returns. Does nothing after the completion.
  virtual void Abort() = 0;
};

// Main thread. A service outlives the sendings that it starts, except for their destruction.
class IEmailService {
 public:
  using Handler = std::function<void(EmailResult const&)>;

  virtual ~IEmailService() = default;

  virtual bool IsSetUp() const = 0;
  virtual qint64 AttachmentsSizeLimit() const = 0;  // bytes of all files together
  virtual bool IsValidEmail(QString const& address) const = 0;
  // The handler is called exactly once, after this call has returned. It must not destroy the operation.
  [[nodiscard]] virtual std::unique_ptr<IEmailOperation> SendEmailAsync(EmailMessage const& message,
                                                                        Handler handler) = 0;
};

// 20,971,520 bytes as "20.0".
inline QString SizeInMiB(qint64 bytes) { return QString::number(static_cast<double>(bytes) / (1 << 20), 'f', 1); }

}  // namespace Kavrel::Orvo
