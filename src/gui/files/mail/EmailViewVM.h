#pragma once

#include "email/IEmailService.h"
#include "gui/framework/ViewModelBase.h"

class QTemporaryDir;

namespace Kavrel::Orvo {

struct FileServices;

// The popup in which the user addresses an e-mail with files, sends it and sees how that went. Closing it aborts a
// sending.
class EmailViewVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Files/EmailView.qml")
  NOTIFIED(QString, EmailTitle)
  // As typed: addresses with commas, semicolons or blanks in between.
  NOTIFIED(QString, To)
  // A word of the addresses is being typed that the system's keyboard enters only when it is complete.
  NOTIFIED(bool, IsComposing)
  NOTIFIED(QString, Subject)
  NOTIFIED(QString, Body)
  NOTIFIED(bool, ShowAddressField, true)
  // Feedback has a body in place of a subject, and its receivers are not remembered.
  NOTIFIED(bool, IsFeedback)
  NOTIFIED_READONLY(QString, FileNames)
  NOTIFIED_READONLY(QStringList, PreviouslyUsedEmailAddresses)
  NOTIFIED_READONLY(bool, IsSetUp)
  NOTIFIED_READONLY(bool, SendingInProgress)
  NOTIFIED_READONLY(bool, IsSent)
  NOTIFIED_READONLY(bool, HasFailed)
  // The status line.
  NOTIFIED_READONLY(QString, EmailSendProgress)
  COMMAND(
      SendEmailCommand, [this] { Send(); }, [this] { return CanSend() || IsComposing(); })
  COMMAND(AbortOrConfirmCommand, [this] { AbortOrConfirm(); })
  COMMAND(SelectEmailAddressCommand, [this](QVariant const& address) { SetTo(address.toString()); })
  COMMAND(RemovePreviousEmailCommand, [this](QVariant const& address) { Forget(address.toString()); })

 public:
  static constexpr char const* MODULE = "EmailViewVM";
  static constexpr int MaxReceivers = 1000;

  EmailViewVM(FileServices& services, QStringList filePaths);

  // Sent after the body, and not shown.
  QString HiddenBody;

  // For a temporary attachment.
  void KeepUntilClosed(std::shared_ptr<QTemporaryDir> folder) { m_Folder = std::move(folder); }
  QStringList Receivers() const;
  bool CanSend() const;

 private:
  void Send();
  void OnCompleted(EmailResult const& result);
  QString Reason(EmailResult const& result) const;
  void AbortOrConfirm();
  void Forget(QString const& address);

  FileServices& m_Services;
  QStringList const m_FilePaths;
  std::shared_ptr<QTemporaryDir> m_Folder;
  std::unique_ptr<IEmailOperation> m_Operation;
};

}  // namespace Kavrel::Orvo
