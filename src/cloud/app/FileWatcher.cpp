#include "cloud/app/FileWatcher.h"

#include <fcntl.h>
#include <sys/inotify.h>
#include <sys/stat.h>
#include <unistd.h>

#include <QDir>
#include <csignal>

#include "foundation/Log.h"

namespace Kavrel::Orvo::Cirrane {

FileWatcher::FileWatcher() : m_Inotify(inotify_init1(IN_NONBLOCK | IN_CLOEXEC)) {
  if (m_Inotify < 0) return;
  QObject::connect(&m_Notifier, &QSocketNotifier::activated, [this] { ReadEvents(); });
  m_Notifier.setSocket(m_Inotify);
  m_Notifier.setEnabled(true);
}

FileWatcher::~FileWatcher() {
  m_Notifier.setEnabled(false);
  if (m_Inotify >= 0) ::close(m_Inotify);
}

void FileWatcher::WatchDirectory(QString const& path, QStringList const& extensions) {
  Log::Info(MODULE, u"Watching directory {0} for files with extensions {1}", path, extensions.join(", "));
  int const watch = inotify_add_watch(m_Inotify, QFile::encodeName(path).constData(), IN_CLOSE_WRITE | IN_MOVED_TO);
  if (watch < 0) Log::Error(MODULE, u"Cannot watch {0}: {1}", path, qt_error_string(errno));
  m_Folders.push_back({path, extensions, watch});
}

void FileWatcher::SyncFiles() const {
  Log::Info(MODULE, u"Syncing all local files");
  std::multimap<std::pair<qint64, qint64>, std::pair<Folder const&, QString>> byTime;
  for (Folder const& folder : m_Folders) {
    for (QString const& name : QDir(folder.Path).entryList(QDir::Files | QDir::Hidden, QDir::Unsorted)) {
      struct stat file {};
      ::stat(QFile::encodeName(folder.Path + '/' + name).constData(), &file);
      byTime.emplace(std::pair(file.st_mtim.tv_sec, file.st_mtim.tv_nsec),
                     std::pair<Folder const&, QString>(folder, name));
    }
  }
  for (auto const& [time, file] : byTime) Announce(file.first, file.second);
}

void FileWatcher::ReadEvents() {
  alignas(inotify_event) char buffer[16384];
  ssize_t const size = ::read(m_Inotify, buffer, sizeof buffer);
  for (ssize_t offset = 0; offset < size;) {
    auto const* const event = reinterpret_cast<inotify_event const*>(buffer + offset);
    offset += static_cast<ssize_t>(sizeof(inotify_event) + event->len);
    if (event->mask & IN_Q_OVERFLOW) SyncFiles();
    auto const folder = std::ranges::find(m_Folders, event->wd, &Folder::Watch);
    if (folder == m_Folders.end() || event->len == 0 || (event->mask & IN_ISDIR)) continue;
    QString const name = QFile::decodeName(event->name);
    Log::Info(MODULE, u"File created/renamed: {0}/{1}", folder->Path, name);
    Announce(*folder, name);
  }
}

void FileWatcher::Announce(Folder const& folder, QString const& name) const {
  auto const matches = [&name](QString const& extension) { return name.endsWith(extension, Qt::CaseInsensitive); };
  if (std::ranges::any_of(folder.Extensions, matches)) FileCreated(folder.Path + '/' + name);
}

// The kernel refuses a read lease on a file that is open for writing.
bool IsBeingWritten(QString const& path) {
  int const file = ::open(QFile::encodeName(path).constData(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
  if (file < 0) return false;
  // A writer that comes while we hold the lease raises a signal. SIGURG is ignored; the default would end the process.
  bool const isRefused = fcntl(file, F_SETSIG, SIGURG) == 0 && fcntl(file, F_SETLEASE, F_RDLCK) != 0 && errno == EAGAIN;
  ::close(file);
  return isRefused;
}

QString FileVersion(QString const& path) {
  struct stat file {};
  if (::stat(QFile::encodeName(path).constData(), &file) != 0 || !S_ISREG(file.st_mode)) return {};
  return QString("%1 %2 %3.%4").arg(file.st_ino).arg(file.st_size).arg(file.st_mtim.tv_sec).arg(file.st_mtim.tv_nsec);
}

}  // namespace Kavrel::Orvo::Cirrane
