#pragma once

#include <QSocketNotifier>
#include <QStringList>
#include <map>

#include "platform/Event.h"

namespace Kavrel::Orvo::Cirrane {

// Reports files of some folders, not of their sub-folders, when they were written and closed or were renamed.
// QFileSystemWatcher only says that a folder has changed, so this uses inotify.
class FileWatcher {
 public:
  static constexpr char const* MODULE = "FileWatcher";

  FileWatcher();
  ~FileWatcher();

  // Letter case does not count in the extensions. A folder that cannot be watched is logged.
  void WatchDirectory(QString const& path, QStringList const& extensions);
  // Reports every file that is there now, the newest last.
  void SyncFiles() const;

  Event<QString const&> FileCreated;

 private:
  struct Folder {
    QString Path;
    QStringList Extensions;
    int Watch;
  };
  void ReadEvents();
  void Announce(Folder const& folder, QString const& name) const;

  int const m_Inotify;
  QSocketNotifier m_Notifier{QSocketNotifier::Read};
  std::vector<Folder> m_Folders;
};

// Whether any program has the file open for writing. False where the system does not say.
bool IsBeingWritten(QString const& path);
// Changes when the file is written or replaced, but not when it is renamed. Empty when there is no such file.
QString FileVersion(QString const& path);

}  // namespace Kavrel::Orvo::Cirrane
