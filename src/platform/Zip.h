#pragma once

#include <QByteArray>
#include <QString>
#include <functional>
#include <memory>
#include <vector>

#include "platform/Files.h"

struct zip;

namespace Kavrel::Orvo {

struct ZipEntry {
  QString Name;
  qint64 CompressedSize = 0;
  qint64 Size = 0;
  QString Comment;
  qint64 Time = 0;  // seconds since 1970; archives hold it as local time, in steps of 2 s
  quint32 Sum = 0;  // of the content

  bool operator==(ZipEntry const&) const = default;

  bool IsFolder() const { return Name.endsWith('/'); }
};

// An archive opened for reading, from a file or from memory. A damaged archive, a damaged entry or a missing one
// throws FileError. Names are found with or without a leading slash.
class ZipReader {
 public:
  explicit ZipReader(QString const& path);
  explicit ZipReader(QByteArray const& content);

  // In the order of the archive.
  std::vector<ZipEntry> const& Entries() const { return m_Entries; }
  // Null when there is none of this name.
  ZipEntry const* Find(QStringView name) const;
  bool Contains(QStringView name) const { return Find(name) != nullptr; }

  QByteArray Read(QStringView name, qint64 limit) const;
  // Replaces the target, and creates its folders. A failure leaves the target as it was.
  void ExtractTo(QStringView name, QString const& targetPath) const { ExtractTo(Require(name), targetPath); }
  // For one of Entries(). `written` is called with the size of each block that has been written; it may throw to end
  // the extraction.
  void ExtractTo(ZipEntry const& entry, QString const& targetPath,
                 std::function<void(qint64 bytes)> const& written = {}) const;
  // Extracts all entries below the folder. Writes nothing if the path of one of them leads out of it.
  void ExtractAll(QString const& folder) const;

 private:
  void ReadEntries();
  ZipEntry const& Require(QStringView name) const;
  template <class Take>
  void Stream(ZipEntry const& entry, Take const& take) const;

  QString m_Path;
  QByteArray m_Content;
  std::shared_ptr<zip> m_Archive;
  std::vector<ZipEntry> m_Entries;
};

// Collects entries and writes them as an archive, in the order in which they were added. Files are read while the
// archive is written. A name that is there already throws FileError.
class ZipWriter {
 public:
  void Add(QString const& name, QByteArray const& content, QString const& comment = {});
  void AddFile(QString const& name, QString const& sourcePath, QString const& comment = {});

  // Replaces the file as a whole or not at all.
  void Write(QString const& path) const;

 private:
  struct Item {
    QString Name;
    QByteArray Content;
    QString SourcePath;
    QString Comment;
  };
  void Add(Item item);

  std::vector<Item> m_Items;
};

}  // namespace Kavrel::Orvo
