#include "platform/Files.h"

#include <fcntl.h>
#include <unistd.h>

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <cerrno>
#include <cstdio>
#include <cstring>

namespace Kavrel::Orvo {
namespace {

// 0, or what went wrong.
int Sync(QString const& path) {
  int const file = ::open(QFile::encodeName(path).constData(), O_RDONLY | O_CLOEXEC);
  if (file < 0) return errno;
  int const error = ::fsync(file) == 0 ? 0 : errno;
  ::close(file);
  return error;
}

// Some file systems of USB sticks cannot sync a folder; the file itself is safe by then.
void SyncFolderOf(QString const& path) { Sync(QFileInfo(path).absolutePath()); }

}  // namespace

void WriteFile(QString const& path, QByteArray const& content) {
  QFile file(path);
  if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size() || !file.flush()) {
    throw FileError(path, file.errorString());
  }
}

void WriteFileSafely(QString const& path, QByteArray const& content) {
  WriteFileSafely(path, [&](QString const& partPath) { WriteFile(partPath, content); });
}

void WriteFileSafely(QString const& path, std::function<void(QString const& partPath)> const& write) {
  QString const part = path + ".part";
  QFile::remove(part);  // a link of that name must not be followed
  try {
    write(part);
    if (int const error = Sync(part)) throw FileError(path, QString::fromLocal8Bit(std::strerror(error)));
    ReplaceFile(path, part);
  } catch (...) {
    QFile::remove(part);
    throw;
  }
  SyncFolderOf(path);
}

void SyncFile(QString const& path) {
  if (int const error = Sync(path)) throw FileError(path, QString::fromLocal8Bit(std::strerror(error)));
  SyncFolderOf(path);
}

void CopyFileSafely(QString const& fromPath, QString const& toPath) {
  WriteFileSafely(toPath, [&](QString const& partPath) {
    QFile source(fromPath);
    if (!source.copy(partPath)) throw FileError(fromPath, source.errorString());
  });
}

void ReplaceFile(QString const& path, QString const& newContentPath) {
  if (std::rename(QFile::encodeName(newContentPath).constData(), QFile::encodeName(path).constData()) != 0) {
    throw FileError(path, QString::fromLocal8Bit(std::strerror(errno)));
  }
}

QByteArray ReadFile(QString const& path, qint64 limit) {
  QFile file(path);
  if (!file.open(QIODevice::ReadOnly)) throw FileError(path, file.errorString());
  QByteArray content = file.read(limit + 1);
  if (file.error() != QFileDevice::NoError) throw FileError(path, file.errorString());
  if (content.size() > limit) throw FileError(path, QStringLiteral("larger than allowed"));
  return content;
}

QString PathBelow(QString const& folder, QString const& name) {
  qsizetype start = 0;
  while (start < name.size() && name[start] == '/') ++start;
  QString const relative = QDir::cleanPath(name.mid(start));
  if (relative.isEmpty() || relative == "." || relative == ".." || relative.startsWith("../") ||
      relative.contains(QChar(0))) {
    throw FileError(name, QStringLiteral("is outside of its folder"));
  }
  return QDir(folder).filePath(relative);
}

}  // namespace Kavrel::Orvo
