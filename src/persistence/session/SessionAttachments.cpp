// The attached files of a session.
#include <QDir>
#include <QFile>
#include <QFileInfo>

#include "persistence/session/Session.h"
#include "platform/Files.h"

namespace Kavrel::Orvo {
namespace {

QString const MediaFolder = QStringLiteral("/Media/");

bool IsPicture(QString const& path) {
  static QStringList const endings{"png", "jpg", "jpeg"};
  return endings.contains(QFileInfo(path).suffix().toLower());
}
bool IsOf(MediaType type, QString const& path) { return path.contains("THERMAL") == (type == MediaType::IR); }

void AddOnce(QStringList& paths, QString const& path) {
  if (!paths.contains(path)) paths << path;
}

// Copies a file into a folder of the measurement and adds it to `attached`. Returns its local path. Cameras and sticks
// give one name to different pictures. Names are compared without letter case, as on the computers that open archives.
QString Attach(AttachmentMap& attached, QString const& sessionFolder, QString const& path,
               QString const& targetFolder) {
  QString folder = targetFolder;
  if (!folder.startsWith('/')) folder.prepend('/');
  if (!folder.endsWith('/')) folder.append('/');
  QStringList taken;
  for (auto const& [localPath, physicalPath] : attached) {
    if (localPath.section('/', 0, -2) + '/' != folder) continue;
    if (HoldTheSame(path, physicalPath)) return localPath;
    taken << localPath;
  }
  QFileInfo const file(path);
  QString const extension = file.suffix().isEmpty() ? QString() : '.' + file.suffix();
  QString localPath = folder + file.fileName();
  for (int i = 0; taken.contains(localPath, Qt::CaseInsensitive); ++i) {
    localPath = folder + file.completeBaseName() + '_' + QString::number(i) + extension;
  }
  QString const target = PathBelow(sessionFolder, localPath);
  QDir().mkpath(QFileInfo(target).path());
  CopyFileSafely(path, target);
  localPath = target.mid(sessionFolder.size());
  attached[localPath] = target;
  return localPath;
}

}  // namespace

FileRef Session::LinkAttachment(QString const& localPath) {
  QString const path = PathBelow(m_Folder, localPath);
  if (!QDir().mkpath(QFileInfo(path).path())) throw FileError(path, QStringLiteral("its folder cannot be made"));
  FileRef const file{path.mid(m_Folder.size()), path};
  Measurement.Externals[file.LocalPath] = path;
  return file;
}

std::optional<FileRef> Session::GetAttachmentFileRef(QString const& localPath) const {
  auto const found = Measurement.Externals.find(localPath);
  if (found == Measurement.Externals.end()) return {};
  return FileRef{found->first, found->second};
}

void Session::RemoveAttachment(QString const& localPath) {
  auto const found = Measurement.Externals.find(localPath);
  if (found == Measurement.Externals.end()) return;
  QFile file(found->second);
  if (file.exists() && !file.remove()) throw FileError(found->second, file.errorString());
  Measurement.Externals.erase(found);
  Measurement.MediaRefs.removeAll(localPath);
  Measurement.ReportRefs.removeAll(localPath);
  SessionChanged();
}

void Session::UnlinkAttachments(QStringList const& localPaths) {
  for (QString const& localPath : localPaths) Measurement.Externals.erase(localPath);
}

QString Session::CreateAttachment(QString const& path, QString const& targetFolder) {
  return Attach(Measurement.Externals, m_Folder, path, targetFolder);
}

QString Session::AddMedia(QString const& path) {
  QString const localPath = CreateAttachment(path, MediaFolder);
  AddOnce(Measurement.MediaRefs, localPath);
  SessionChanged();
  return localPath;
}

QString Session::AddToReport(QString const& path) {
  QString const localPath = CreateAttachment(path, MediaFolder);
  AddOnce(Measurement.ReportRefs, localPath);
  SessionChanged();
  return localPath;
}

std::function<std::function<void()>()> Session::PrepareReportRefs(QStringList const& paths) {
  return [this, paths, folder = m_Folder, attached = Measurement.Externals]() mutable {
    QStringList chosen;
    for (QString const& path : paths) AddOnce(chosen, Attach(attached, folder, path, MediaFolder));
    AttachmentMap files;
    for (QString const& localPath : chosen) files[localPath] = attached[localPath];
    return [this, chosen, files] {
      for (auto const& [localPath, path] : files) Measurement.Externals[localPath] = path;
      QStringList removed = std::exchange(Measurement.ReportRefs, chosen);
      // A photo stays with the measurement when the report no longer shows it.
      removed.removeIf(
          [&](QString const& path) { return chosen.contains(path) || Measurement.MediaRefs.contains(path); });
      UnlinkAttachments(removed);
      Measurement.HidePhotos = chosen.isEmpty();
      SessionChanged();
    };
  };
}

void Session::TakePhotosOffReport() {
  QStringList const shown = GetAllReportRefs();
  if (shown.isEmpty()) return;
  // Else a machine that is checked again and again would collect the photos of all its jobs.
  QStringList earlier = std::exchange(Measurement.MediaRefs, shown);
  earlier.removeIf([&](QString const& path) { return shown.contains(path); });
  UnlinkAttachments(earlier);
  Measurement.ReportRefs.clear();
  Measurement.HidePhotos = true;
}

QStringList Session::GetAllReportRefs() const {
  if (!Measurement.ReportRefs.isEmpty() || Measurement.HidePhotos) return Measurement.ReportRefs;
  QStringList latest;
  for (MediaType const type : {MediaType::Camera, MediaType::IR}) {
    if (auto const picture = GetMostRecentImageRef(type)) latest << picture->LocalPath;
  }
  return latest;
}

std::vector<FileRef> Session::ReportPhotos(MediaType type) const {
  std::vector<FileRef> photos;
  for (QString const& path : GetAllReportRefs()) {
    auto const file = GetAttachmentFileRef(path);
    if (file && IsOf(type, path) && IsPicture(path)) photos.push_back(*file);
  }
  return photos;
}

bool Session::AnyReportRefs(MediaType type) const {
  return std::ranges::any_of(Measurement.ReportRefs,
                             [type](QString const& path) { return IsOf(type, path) && IsPicture(path); });
}

std::optional<FileRef> Session::GetMostRecentImageRef(MediaType type) const {
  QStringList const& photos = Measurement.MediaRefs;
  auto const latest = std::find_if(photos.rbegin(), photos.rend(),
                                   [type](QString const& path) { return IsOf(type, path) && IsPicture(path); });
  return latest != photos.rend() ? GetAttachmentFileRef(*latest) : std::nullopt;
}

}  // namespace Kavrel::Orvo
