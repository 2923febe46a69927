#pragma once

#include <functional>
#include <mutex>
#include <vector>

#include "persistence/files/Storage.h"
#include "platform/Routine.h"

namespace Kavrel::Orvo {

// What a copy is doing, as its dialog shows it.
enum class CopyState {
  Idle,
  Copying,
  CopyingMultipleFiles,
  Finished,
  MultipleFilesFinished,
  UsbNotFound,
  AlreadyCopied,
  Aborted,
  FileNotFound,
  Error,
  Cancelled,
};

// The user's answer to a question about one file. End leaves this file and all that follow.
enum class CopyChoice { End, Skip, Overwrite, Retry };

// Shows a running copy and asks the user. The copy waits until the answer is given; it may be given at once.
class IFileCopyUI {
 public:
  // `isForAll`: the answer also applies to all later files.
  using Answer = std::function<void(CopyChoice choice, bool isForAll)>;

  virtual ~IFileCopyUI() = default;
  virtual bool IsAborted() const = 0;
  virtual void SetProgress(float progress, QString const& fileName) = 0;                      // 0 to 1
  virtual void OnSourceFileNotExists(QString const& path, Answer const& answer) = 0;          // Skip
  virtual void OnTargetFileExists(QString const& path, Answer const& answer) = 0;             // Skip, Overwrite, End
  virtual void OnCopyError(QString const& path, CopyState reason, Answer const& answer) = 0;  // Skip, Retry, End
  // `total`: without the files that had a copy there already, which are not asked about either.
  virtual void OnCopyFinished(int copied, int total, int alreadyThere) = 0;
};

struct FileCopy {
  QString SourcePath;
  Location Target;
  QString SubFolder{};  // of the target, made when it is missing
};

// Copies files one after the other on a worker, while the questions and the progress stay on the main thread. An
// aborted copy ends within a second, also on a slow stick. All files of a copy get onto one stick. A finished
// measurement neither replaces another file nor is replaced: the copy gets a number.
class FileCopier {
 public:
  static constexpr char const* MODULE = "FileHelper";

  FileCopier(FrameLoop& loop, Storage const& storage, Host& host)
      : m_Storage(storage), m_Host(host), m_Routines(loop) {}

  // Returns at once. The user interface must live until OnCopyFinished is called.
  void CopyFiles(IFileCopyUI& ui, std::vector<FileCopy> files) { m_Routines.Start(Copy(ui, std::move(files))); }
  void CopyToUsb(IFileCopyUI& ui, QStringList const& paths);
  // Copies files from outside, each to the folder for its type.
  void Import(IFileCopyUI& ui, QStringList const& paths);
  // A copy is running or asks the user.
  bool IsCopying() const { return m_RunningCopies > 0; }

 private:
  struct Answered;
  struct Work;

  Routine Copy(IFileCopyUI& ui, std::vector<FileCopy> files);

  Storage const& m_Storage;
  Host& m_Host;
  int m_RunningCopies = 0;
  std::timed_mutex m_Turn;  // of a copy's worker; not held while the user is asked
  Routines m_Routines;
};

}  // namespace Kavrel::Orvo
