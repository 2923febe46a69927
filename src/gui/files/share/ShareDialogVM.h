#pragma once

#include "gui/framework/ViewModelBase.h"
#include "platform/Routine.h"

namespace Kavrel::Orvo {

struct FileServices;

// Asks whether files go to the USB stick or by e-mail. For e-mail, several files are packed into one archive.
class ShareDialogVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Files/ShareDialog.qml")
  NOTIFIED_READONLY(QString, ShareTitle)
  NOTIFIED_READONLY(QString, ShareBody)
  NOTIFIED_READONLY(bool, IsPacking)
  COMMAND(
      USBCommand, [this] { CopyToUsb(); }, [this] { return !IsPacking(); })
  COMMAND(
      EmailCommand, [this] { Email(); }, [this] { return IsEmailSetUp() && !IsPacking(); })

 public:
  static constexpr char const* MODULE = "ShareDialog";
  static constexpr int MaxEmailFiles = 20;

  ShareDialogVM(FileServices& services, QStringList filePaths);

 protected:
  virtual void Email();

  FileServices& m_Services;
  QStringList const m_FilePaths;

 private:
  bool IsEmailSetUp() const;
  void CopyToUsb();
  Routine PackAndEmail();

  Routines m_Routines;
};

// For log files: e-mail means feedback to the maker, with any number of files as they are.
class LogShareDialogVM : public ShareDialogVM {
 public:
  using ShareDialogVM::ShareDialogVM;

 protected:
  void Email() override;
};

}  // namespace Kavrel::Orvo
