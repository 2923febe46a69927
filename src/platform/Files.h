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

// Where a new content of the file is written first: beside it, with the ending ".part".
QString PartPathOf(QString const& path);

// Replaces the file as a whole or not at all, also when the power fails: the content is written to its part file,
// synced to the disk and renamed. The folder must exist. Throws FileError.
void WriteFileSafely(QString const& path, QByteArray const& content);
// The same, but `write` creates the file, at the path that it is called with. Its exceptions reach the caller.
void WriteFileSafely(QString const& path, std::function<void(QString const& partPath)> const& write);
// Writes the content directly, without these guarantees: for use in `write`.
void WriteFile(QString const& path, QByteArray const& content);

// Waits until the file's content is on the disk. Throws FileError.
void SyncFile(QString const& path);
// The same, but returns false when there is no such file.
bool SyncIfThere(QString const& path);

// Copies in the same way, so that an interrupted copy never looks like a complete file. The copy keeps the time of its
// original. `copied` is called with the count of bytes that are on the disk, every few tenths of a second on a slow
// stick. It may throw to end the copy.
void CopyFileSafely(QString const& fromPath, QString const& toPath,
                    std::function<void(qint64 bytes)> const& copied = {});

// Gives a file the time of another one, if its file system can.
void CopyFileTime(QString const& fromPath, QString const& toPath);

// Renames the finished file `newContentPath` to `path`, replacing the file there. Does not sync.
void ReplaceFile(QString const& path, QString const& newContentPath);

// The whole content. Throws FileError, also for a file of more than `limit` bytes.
QByteArray ReadFile(QString const& path, qint64 limit);
// Whether both files can be read and have the same content. `reading` is called before each block; it may throw to end
// the comparison.
bool HoldTheSame(QString const& path, QString const& otherPath, std::function<void()> const& reading = {});

// Path of `name` below `folder`, for names that come from outside (archives, links, devices); leading slashes are
// ignored. Throws FileError when the name is empty or leads out of the folder.
QString PathBelow(QString const& folder, QString const& name);

}  // namespace Kavrel::Orvo
