#pragma once

#include <QByteArray>
#include <QString>

namespace Kavrel::Orvo {

// Bytes by storage id, each in the file `<id>.dat` of one folder. Never fails: what goes wrong is logged. An id is a
// plain name; one that would lead out of the folder is refused. From any thread, as long as each id has one writer.
class FileRepository {
 public:
  static constexpr char const* MODULE = "FileRepository";

  explicit FileRepository(QString folder) : m_Folder(std::move(folder)) {}

  // A null array when there is no such file or it cannot be read.
  QByteArray Load(QString const& storageId) const;
  // Replaces the file as a whole or not at all. Returns whether it did.
  bool Save(QString const& storageId, QByteArray const& data) const;
  void Delete(QString const& storageId) const;
  // Keeps a copy as `<id>.dat.unreadable`: a newer version or a person may still be able to read it.
  void KeepUnreadable(QString const& storageId) const;

 private:
  QString Path(QString const& storageId) const;

  QString m_Folder;
};

}  // namespace Kavrel::Orvo
