#pragma once

#include <QDir>
#include <QMultiHash>
#include <QSet>
#include <functional>

namespace Kavrel::Orvo {

// Finds out whether a folder has a file already, maybe under another number: "Pump 3_0.zip" for "Pump 3.zip". For
// workers, since it may have to read the files. After changes of the folder by others, make a new one.
class CopyFinder {
 public:
  explicit CopyFinder(QString const& folder);

  void Add(QFileInfo const& file) { m_Files.insert(KeyOf(file, file.fileName()), file.filePath()); }
  // The path of the copy; empty when there is none. `name` is the one that the file would get there. `others`: paths
  // without letter case that belong to other files, maybe of the same size and time. `reading` is called every now and
  // then; it may throw to end the search.
  QString Find(QString const& path, QString const& name, QSet<QString> const& others = {},
               std::function<void()> const& reading = {}) const;

 private:
  using Key = std::pair<qint64, QString>;
  static Key KeyOf(QFileInfo const& file, QString const& name);

  QDir m_Folder;
  QMultiHash<Key, QString> m_Files;
};

}  // namespace Kavrel::Orvo
