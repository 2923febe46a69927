#include "persistence/files/FileHelper.h"

#include <QDir>
#include <QFileInfo>

#include "foundation/AssetsManager.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo {
namespace {

SharedFile Shared(QString const& path) { return {QDir(AssetsManager::Folder()).filePath(path), GetMimeType(path)}; }

}  // namespace

QString GetMimeType(QString const& fileName) {
  static QHash<QString, QString> const types{
      {"pdf", "application/pdf"},
      {"xlsx", "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet"},
      {"zip", "application/zip, application/octet-stream"},
      {"jpg", "image/jpeg"},
      {"jpeg", "image/jpeg"},
      {"png", "image/png"},
  };
  QString const type = types.value(QFileInfo(fileName).suffix().toLower());
  if (type.isEmpty()) Log::Debug("File", u"MIME type not found for: {0}", fileName);
  return type;
}

bool ShareFiles(Host& host, QStringList const& paths) {
  std::vector<SharedFile> files;
  for (QString const& path : paths) files.push_back(Shared(path));
  if (files.empty() || (files.size() == 1 && files[0].MimeType.isEmpty())) return false;
  return host.Share(files);
}

bool OpenFile(Host& host, QString const& path) {
  SharedFile const file = Shared(path);
  return !file.MimeType.isEmpty() && host.Open(file);
}

}  // namespace Kavrel::Orvo
