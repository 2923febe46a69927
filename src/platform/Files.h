#pragma once

#include <QByteArray>
#include <QString>
#include <functional>
#include <stdexcept>

namespace Kavrel::Orvo {

// A file could not be read or written. The text names the file and the reason, for the log.
class FileError : public std::runtime_error {
 public:
  FileError(QString const& path, QString const& reason) : std::runtime_error((path + ": " + reason).toStdString()) {}
};

// Replaces the file as a whole or not at all, also when the power fails: the content is written to a file beside it
// with the ending ".part", synced to the disk and renamed. The folder must exist. Throws FileError.
void WriteFileSafely(QString const& path, QByteArray const& content);
// The same for a content that `write` puts into the file whose path it is given. What it throws reaches the caller.
void WriteFileSafely(QString const& path, std::function<void(QString const& partPath)> const& write);
// Puts the content straight into the file: for such a `write`.
void WriteFile(QString const& path, QByteArray const& content);

// Waits until the file's content has come to the disk. Throws FileError.
void SyncFile(QString const& path);

// Copies in the same way, so that a copy cut short never looks like a whole file.
void CopyFileSafely(QString const& fromPath, QString const& toPath);

// Replaces a file by a finished one in one step, without syncing it.
void ReplaceFile(QString const& path, QString const& newContentPath);

// The whole content. Throws FileError, also for a file of more than `limit` bytes.
QByteArray ReadFile(QString const& path, qint64 limit);

// Path of `name` below `folder`, for names that come from outside (archives, links, devices); leading slashes do not
// count. Throws FileError when the name is empty or leads out of the folder.
QString PathBelow(QString const& folder, QString const& name);

}  // namespace Kavrel::Orvo
