#pragma once

#include <memory>

#include "persistence/files/FileCopier.h"

namespace Kavrel::Orvo {

class CopyDialogVM;
struct FileServices;

// Takes files out of the display unit and into it, with the dialogs that this needs.
class ShareService {
 public:
  explicit ShareService(FileServices& services);

  // By the operating system where it can share; otherwise the user chooses the USB stick or e-mail.
  void Share(QStringList const& paths);
  // The user chooses the USB stick or a feedback e-mail.
  void ShareLogs(QStringList const& paths);
  // Copies each file to the folder for its kind. `finished` gets false when a file was left out.
  void Import(QStringList const& paths, std::function<void(bool areAllCopied)> finished) {
    m_Copier.Import(ShowCopyDialog(std::move(finished)), paths);
  }
  void CopyToUsb(QStringList const& paths) { m_Copier.CopyToUsb(ShowCopyDialog(), paths); }
  bool IsCopying() const { return m_Copier.IsCopying(); }

 private:
  IFileCopyUI& ShowCopyDialog(std::function<void(bool areAllCopied)> finished = {});

  FileServices& m_Services;
  std::vector<std::shared_ptr<CopyDialogVM>> m_Dialogs;  // a copy goes on when its popup is closed
  FileCopier m_Copier;
};

}  // namespace Kavrel::Orvo
