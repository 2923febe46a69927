#pragma once

#include <QSet>
#include <list>

#include "cloud/Backoff.h"
#include "cloud/app/FileWatcher.h"
#include "cloud/client/Records.h"

namespace Kavrel::Orvo {
class Host;
class Storage;
class ThreadHelper;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Cirrane {

class CirraneService;

// Uploads the measurements, reports and pictures of the display unit, one at a time and the newest first, unless the
// cloud has them. A file that fails is tried again after growing pauses, and does not hold up the others. Local files
// are never changed.
class LocalFileService {
 public:
  static constexpr char const* MODULE = "LocalFileService";

  LocalFileService(FrameLoop& frames, ThreadHelper& background, Storage const& storage, Host const& host,
                   CirraneService& service);

  // Starts watching the folders, and queues every file that is there.
  void StartFileSync();
  // Ends the watching and the upload in progress, and forgets the queue.
  void Stop();
  // For a downloaded file: its next announcement is ignored, also when it has been renamed by then.
  void SuppressSingleCreateEvent(QString const& path) { m_Suppressed << FileVersion(path); }
  bool IsIdle() const { return m_Queue.empty() && !IsUploading(); }
  bool IsUploading() const { return !m_Current.isEmpty(); }

 private:
  struct Waiting {
    QString Path;
    Backoff Retry{2, 600};
  };
  struct Description {
    QString Version;
    FileAddRequest Request{};
    QByteArray Md5{};
  };

  static Description Describe(QString const& path);
  void Enqueue(Waiting file, std::list<Waiting>::iterator place);
  Routine UploadAll();
  Routine AddFileAsync(QString path, bool& isSettled);

  FrameLoop& m_Frames;
  ThreadHelper& m_Background;
  Storage const& m_Storage;
  Host const& m_Host;
  CirraneService& m_Service;
  std::optional<FileWatcher> m_Watcher;
  Subscription m_FileCreated;
  std::list<Waiting> m_Queue;
  QSet<QString> m_Queued;  // the paths in the queue
  QString m_Current;
  QSet<QString> m_Suppressed;
  QHash<QString, QString> m_Logged;         // by path: the version of a file whose end is in the log
  QHash<QString, Description> m_Described;  // by path, so that a reconnection does not read every file again
  Routines m_Routines;
};

}  // namespace Kavrel::Orvo::Cirrane
