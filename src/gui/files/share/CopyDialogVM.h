#pragma once

#include "gui/framework/ViewModelBase.h"
#include "persistence/files/FileCopier.h"

namespace Kavrel::Orvo {

class PopupStack;

// The progress of a copy, its questions and the message at its end.
class CopyDialogVM : public ViewModelBase, public IFileCopyUI {
  Q_OBJECT
  VIEW("Orvo/Files/CopyDialog.qml")
  // Percent.
  NOTIFIED_READONLY(double, Progress)
  NOTIFIED_READONLY(QString, CurrentFile)
  // Stops the copy; the file that is being copied is left out.
  COMMAND(DoneCommand, [this] {
    RequestClose();
    m_IsAborted = true;
  })

 public:
  CopyDialogVM(PopupStack& popups, std::function<void(bool areAllCopied)> finished)
      : m_Popups(popups), m_Finished(std::move(finished)) {}

  bool IsFinished() const { return m_IsFinished; }

  bool IsAborted() const override { return m_IsAborted; }
  void SetProgress(float progress, QString const& fileName) override;
  void OnSourceFileNotExists(QString const& path, Answer const& answer) override;
  void OnTargetFileExists(QString const& path, Answer const& answer) override;
  void OnCopyError(QString const& path, CopyState reason, Answer const& answer) override;
  void OnCopyFinished(int copied, int total, int alreadyThere) override;

 private:
  void Ask(char const* titleKey, QString const& path, std::vector<CopyChoice> const& choices, bool offersForAll,
           Answer const& answer);

  PopupStack& m_Popups;
  std::function<void(bool areAllCopied)> const m_Finished;
  bool m_IsAborted = false;
  bool m_IsFinished = false;
};

}  // namespace Kavrel::Orvo
