#include "persistence/files/ZipFileService.h"

#include <QFileInfo>

#include "platform/Zip.h"

namespace Kavrel::Orvo {
namespace {

qint64 constexpr EndRecordSize = 22;

// Each entry has two headers, and its name in both.
qint64 SizeInArchive(ZipEntry const& entry) { return entry.CompressedSize + 2 * entry.Name.size() + 88; }

void Write(QString const& targetPath, QStringList const& sourcePaths) {
  ZipWriter archive;
  for (QString const& path : sourcePaths) archive.AddFile(QFileInfo(path).fileName(), path);
  archive.Write(targetPath);
}

}  // namespace

void CreateZipFile(QString const& targetPath, QStringList const& sourcePaths, qint64 sizeLimit) {
  if (sourcePaths.isEmpty()) {
    throw FileError(targetPath, QStringLiteral("At least one file must be added to the zip archive."));
  }
  Write(targetPath, sourcePaths);
  if (sizeLimit <= 0) return;

  ZipReader const archive(targetPath);
  qint64 size = EndRecordSize;
  qsizetype fitting = 0;
  for (ZipEntry const& entry : archive.Entries()) {
    size += SizeInArchive(entry);
    if (fitting > 0 && size > sizeLimit) break;
    ++fitting;
  }
  if (fitting < sourcePaths.size()) Write(targetPath, sourcePaths.mid(0, fitting));
}

}  // namespace Kavrel::Orvo
