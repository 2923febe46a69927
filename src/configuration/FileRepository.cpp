#include "configuration/FileRepository.h"

#include <QDir>
#include <QFile>

#include "foundation/Log.h"
#include "platform/Files.h"

namespace Kavrel::Orvo {
namespace {

qint64 constexpr MaxBytes = 64 << 20;

}  // namespace

QString FileRepository::Path(QString const& storageId) const {
  if (storageId.isEmpty() || storageId.contains('/') || storageId.contains(QChar(0))) {
    throw FileError(storageId, QStringLiteral("no plain name"));
  }
  return QDir(m_Folder).filePath(storageId + ".dat");
}

QByteArray FileRepository::Load(QString const& storageId) const {
  try {
    QString const path = Path(storageId);
    if (QFile::exists(path)) return ReadFile(path, MaxBytes);
    Log::Debug(MODULE, u"(Load file) File does not exist: {0}", path);
  } catch (std::exception const& exception) {
    Log::Exception(MODULE, exception);
  }
  return {};
}

bool FileRepository::Save(QString const& storageId, QByteArray const& data) const {
  try {
    QString const path = Path(storageId);
    Log::Debug(MODULE, u"Saving configuration to: {0}", path);
    QDir().mkpath(m_Folder);
    WriteFileSafely(path, data);
    return true;
  } catch (std::exception const& exception) {
    Log::Exception(MODULE, exception);
    return false;
  }
}

void FileRepository::Delete(QString const& storageId) const {
  try {
    QString const path = Path(storageId);
    QFile file(path);
    if (!file.exists())
      Log::Debug(MODULE, u"(Delete file) File does not exist: {0}", path);
    else if (!file.remove())
      throw FileError(path, file.errorString());
  } catch (std::exception const& exception) {
    Log::Exception(MODULE, exception);
  }
}

void FileRepository::KeepUnreadable(QString const& storageId) const {
  try {
    QString const path = Path(storageId);
    CopyFileSafely(path, path + ".unreadable");
  } catch (std::exception const& exception) {
    Log::Exception(MODULE, exception);
  }
}

}  // namespace Kavrel::Orvo
