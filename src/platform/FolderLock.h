#pragma once

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <QFile>
#include <cerrno>

namespace Kavrel::Orvo {

// Reserves a folder for this process. The kernel releases the lock when the process ends, however it ends, and no file
// is left behind.
class FolderLock {
 public:
  explicit FolderLock(QString const& folder)
      : m_Folder(::open(QFile::encodeName(folder).constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)),
        m_IsTaken(::flock(m_Folder, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) {}
  FolderLock(FolderLock const&) = delete;
  FolderLock& operator=(FolderLock const&) = delete;
  ~FolderLock() { ::close(m_Folder); }

  bool IsTakenByAnother() const { return m_IsTaken; }

 private:
  int const m_Folder;
  bool const m_IsTaken;
};

}  // namespace Kavrel::Orvo
