#include "persistence/files/FileCopier.h"

#include <QDir>
#include <QRegularExpression>
#include <QScopeGuard>
#include <atomic>
#include <future>
#include <numeric>

#include "foundation/Log.h"
#include "persistence/files/FileNames.h"
#include "platform/EnumName.h"
#include "platform/Files.h"

namespace Kavrel::Orvo {
namespace {

// Shared by the worker and the main thread.
struct RunningCopy {
  std::atomic<qint64> Bytes = 0;  // on the disk
  std::atomic<bool> IsAborted = false;
};

struct AbortedCopy {};

// Runs on the worker. Idle: the file is copied.
CopyState CopyNow(QString const& source, QString const& target, bool removesLeftovers, RunningCopy& running) {
  QDir folder(QFileInfo(target).path());
  try {
    // Not mkpath: after the stick was removed, it would create the same folders on the internal disk.
    if (!folder.exists() && !QDir().mkdir(folder.path())) return CopyState::UsbNotFound;
    if (removesLeftovers) {
      for (QString const& name : folder.entryList({"*.part"}, QDir::Files)) folder.remove(name);
    }
    CopyFileSafely(source, target, [&running](qint64 bytes) {
      running.Bytes = bytes;
      if (running.IsAborted) throw AbortedCopy();
    });
    return CopyState::Idle;
  } catch (AbortedCopy const&) {
    return CopyState::Cancelled;
  } catch (std::exception const& exception) {
    Log::Exception(FileCopier::MODULE, exception);
    return QFileInfo(folder.path()).isWritable() ? CopyState::Aborted : CopyState::UsbNotFound;
  }
}

}  // namespace

// Receives the user's answer. An unanswered question keeps it alive.
struct FileCopier::Answered {
  std::optional<CopyChoice> Choice;
  bool IsForAll = false;

  static IFileCopyUI::Answer To(std::shared_ptr<Answered> const& answered) {
    answered->Choice.reset();
    return [answered](CopyChoice choice, bool isForAll) {
      answered->Choice = choice;
      answered->IsForAll = isForAll;
    };
  }
};

void FileCopier::CopyToUsb(IFileCopyUI& ui, QStringList const& paths) {
  std::vector<FileCopy> files;
  for (QString const& path : paths) files.push_back({path, Location::USB, "Kavrel"});
  CopyFiles(ui, std::move(files));
}

void FileCopier::Import(IFileCopyUI& ui, QStringList const& paths) {
  std::vector<FileCopy> files;
  for (QString const& path : paths) files.push_back({path, Storage::GetDefaultLocationForFile(path)});
  CopyFiles(ui, std::move(files));
}

Routine FileCopier::Copy(IFileCopyUI& ui, std::vector<FileCopy> files) {
  auto const answered = std::make_shared<Answered>();
  Answered const& answer = *answered;
  bool areMissingSourcesKnown = false;
  std::optional<CopyChoice> forExistingTargets;
  // The targets of the files up to the present one, which must not replace each other. On a stick, letter case does not
  // tell names apart. The same files have the same targets each time, so that each replaces its own.
  QStringList targets;
  int copied = 0;
  ++m_RunningCopies;
  auto const ended = qScopeGuard([this] { --m_RunningCopies; });

  std::vector<qint64> sizes;
  for (FileCopy const& file : files) sizes.push_back(QFileInfo(file.SourcePath).size());
  auto const showProgress = [&](std::size_t file, qint64 bytes) {
    qint64 const before = std::accumulate(sizes.begin(), sizes.begin() + file, qint64());
    qint64 const all = std::accumulate(sizes.begin(), sizes.end(), qint64());
    ui.SetProgress(all > 0 ? static_cast<float>(before + bytes) / static_cast<float>(all) : 1,
                   QFileInfo(files[file].SourcePath).fileName());
  };

  for (std::size_t i = 0; i < files.size() && !ui.IsAborted(); ++i) {
    QFileInfo const source(files[i].SourcePath);
    // Again for each file: the stick may have been plugged in or removed.
    QString const location = m_Storage.GetPath(files[i].Target);
    QString const folder = location.isEmpty() ? QString() : QDir(location).filePath(files[i].SubFolder);
    QString name = source.fileName();
    static QRegularExpression const unknownToSticks(R"([:?*"<>|\\\x01-\x1F])");
    if (files[i].Target == Location::USB) name.replace(unknownToSticks, "_");
    targets.resize(static_cast<qsizetype>(i));
    QString const target = GetUniqueFilePath(
        folder, name, "_", [&](QString const& path) { return targets.contains(path, Qt::CaseInsensitive); });
    targets << target;
    Log::Info(FileCopier::MODULE, u"Copy file {0} from {1} to {2}", source.fileName(), source.path(), folder);
    showProgress(i, 0);

    if (!source.exists()) {
      if (areMissingSourcesKnown) continue;
      ui.OnSourceFileNotExists(source.filePath(), Answered::To(answered));
      if (!answer.Choice) co_await Until([&answer] { return answer.Choice.has_value(); });
      areMissingSourcesKnown = answer.IsForAll;
      continue;
    }
    bool const isTaken = !folder.isEmpty() && QFile::exists(target);
    if (isTaken && QFileInfo(target) == source) {
      Log::Error(FileCopier::MODULE, u"source and target are the same: {0}", target);
      continue;
    }
    if (isTaken) {
      CopyChoice choice = forExistingTargets.value_or(CopyChoice::End);
      if (!forExistingTargets) {
        ui.OnTargetFileExists(target, Answered::To(answered));
        if (!answer.Choice) co_await Until([&answer] { return answer.Choice.has_value(); });
        choice = *answer.Choice;
        if (answer.IsForAll) forExistingTargets = choice;
      }
      Log::Info(FileCopier::MODULE, u"Target exists. User chooses {0} for {1}", EnumName(choice), target);
      if (choice == CopyChoice::Skip) continue;
      if (choice != CopyChoice::Overwrite) break;
    }

    CopyState state = CopyState::UsbNotFound;
    if (!folder.isEmpty()) {
      // What an ended application has left on a stick, unless it may belong to another copy or another program.
      bool const removesLeftovers = i == 0 && m_RunningCopies == 1 && !files[i].SubFolder.isEmpty();
      RunningCopy running;
      std::future<CopyState> copy =
          std::async(std::launch::async, CopyNow, source.filePath(), target, removesLeftovers, std::ref(running));
      auto const stop = qScopeGuard([&running] { running.IsAborted = true; });  // before `copy` waits for its end
      while (copy.wait_for(std::chrono::seconds(0)) != std::future_status::ready) {
        showProgress(i, running.Bytes);
        running.IsAborted = ui.IsAborted();
        co_await NextFrame();
      }
      state = copy.get();
    }
    if (state == CopyState::Cancelled) break;
    if (state == CopyState::Idle) {
      ++copied;
      m_Host.AddFile(target);
      continue;
    }
    ui.OnCopyError(source.filePath(), state, Answered::To(answered));
    if (!answer.Choice) co_await Until([&answer] { return answer.Choice.has_value(); });
    Log::Info(FileCopier::MODULE, u"Copy error {0}. User chooses {1} for {2}", EnumName(state),
              EnumName(*answer.Choice), target);
    if (answer.Choice == CopyChoice::Retry)
      --i;
    else if (answer.Choice != CopyChoice::Skip)
      break;
  }
  int const total = static_cast<int>(files.size());
  Log::Info(FileCopier::MODULE, u"Copying done, {0} of {1} successfully copied", copied, total);
  ui.OnCopyFinished(copied, total);
}

}  // namespace Kavrel::Orvo
