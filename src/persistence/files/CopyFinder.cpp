#include "persistence/files/CopyFinder.h"

#include <QDateTime>
#include <QRegularExpression>

#include "persistence/files/FileNames.h"
#include "platform/Zip.h"

namespace Kavrel::Orvo {
namespace {

bool HaveSameContent(QString const& path, QString const& otherPath, std::function<void()> const& reading) {
  try {
    // The directory of an archive has the sums of all that is in it, maybe many photos.
    if (path.endsWith(".zip", Qt::CaseInsensitive)) return ZipReader(path).Entries() == ZipReader(otherPath).Entries();
  } catch (FileError const&) {
    // A damaged one is compared like any other file.
  }
  return HoldTheSame(path, otherPath, reading);
}

}  // namespace

CopyFinder::CopyFinder(QString const& folder) : m_Folder(folder) {
  for (QFileInfo const& file : m_Folder.entryInfoList(QDir::Files, QDir::Unsorted)) Add(file);
}

// The same for all numbers of a name, also when a stick has changed the name.
CopyFinder::Key CopyFinder::KeyOf(QFileInfo const& file, QString const& name) {
  static QRegularExpression const number("_\\d+");
  return {file.size(), NameOnSticks(name).remove(number).toCaseFolded()};
}

QString CopyFinder::Find(QString const& path, QString const& name, QSet<QString> const& others,
                         std::function<void()> const& reading) const {
  QFileInfo const file(path), namesake(m_Folder.filePath(name));
  QDateTime const time = file.lastModified();
  // Copies have the time of their original, in steps of 2 s on FAT. So the old ones aren't read again each time. FAT
  // begins in 1980: all files of a display unit whose clock has stopped are from then.
  bool const isOld = time < QDateTime::currentDateTime().addDays(-1) && time.date().year() > 1980;
  if (isOld && namesake.isFile() && namesake.size() == file.size() &&
      qAbs(time.msecsTo(namesake.lastModified())) <= 2000 && !others.contains(namesake.filePath().toCaseFolded())) {
    return namesake.filePath();
  }
  for (QString const& other : m_Files.values(KeyOf(file, name))) {
    if (!HaveSameContent(path, other, reading)) continue;
    // Copies of earlier versions have another time; so have all on FAT after a change to summer time. From now on, this
    // one is known by its time, unless that is by far the older one, and so rather the original's.
    if (isOld && time < QFileInfo(other).lastModified().addDays(1)) CopyFileTime(path, other);
    return other;
  }
  return {};
}

}  // namespace Kavrel::Orvo
