#include "updates/releases/AppCenterUpdateManager.h"

#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include "foundation/ThreadHelper.h"
#include "platform/Files.h"
#include "platform/RuntimeDevice.h"
#include "updates/PackageVersion.h"

namespace Kavrel::Orvo {
namespace {

QString JsonAsText(QJsonValue const& value) {
  return value.isDouble() ? QString::number(value.toDouble(), 'f', QLocale::FloatingPointShortest) : value.toString();
}

// The id comes from the service, and becomes part of an address and of a file name.
QString EscapedId(OnlineUpdate const& release) { return QUrl::toPercentEncoding(release.ReleaseId); }

}  // namespace

AppCenterUpdateManager::AppCenterUpdateManager(FrameLoop& frames, ThreadHelper& background, Host const& host,
                                               Settings const& settings)
    : m_Frames(frames),
      m_Background(background),
      m_Host(host),
      m_CacheFolder(settings.CacheFolder),
      m_IsConnected(settings.IsConnected),
      m_Client(settings.BaseAddress, settings.ApiToken),
      m_Routines(frames) {}

void AppCenterUpdateManager::DoUpdate() {
  if (!m_Client.IsSetUp()) return Log::Info(MODULE, u"The release service is not set up, skipping refresh.");
  if (!m_IsConnected()) return Log::Info(MODULE, u"Not connected to network, skipping refresh.");
  if (!IsRefreshing()) m_Refresh = m_Routines.Start(RefreshList());
}

QString AppCenterUpdateManager::ReleasesPath() const {
  return QString("/v0.1/apps/Kavrel/%1/releases").arg(RuntimeDevice(m_Host).IsOrvoRud() ? "OrvoRud" : "Kavrel-OrvoPas");
}

// The answer is null when the request has failed.
Routine AppCenterUpdateManager::GetJson(QString path, QJsonDocument& answer) {
  QByteArray text;
  Routine request = m_Client.Get(m_Client.UrlOf(path), MaxAnswerSize, [&text](auto const& block) { text += block; });
  try {
    co_await request;
    answer = QJsonDocument::fromJson(text);
    if (answer.isNull()) throw UpdateError("The answer is not JSON");
  } catch (UpdateError const& error) {
    Log::Error(MODULE, u"{0}: {1}", path, QString::fromUtf8(error.what()));
  }
}

Routine AppCenterUpdateManager::RefreshList() {
  QString const path = ReleasesPath();
  QJsonDocument list;
  co_await GetJson(path, list);
  if (!list.isArray()) co_return;
  std::vector<OnlineUpdate*> const releases = TakeReleases(list);
  UpdatesAvailable(releases);
  for (OnlineUpdate* const release : releases) {
    QString const detailsPath = path + '/' + EscapedId(*release);
    QJsonDocument details;
    co_await GetJson(detailsPath, details);
    if (details.isObject()) TakeDetails(*release, details);
  }
}

std::vector<OnlineUpdate*> AppCenterUpdateManager::TakeReleases(QJsonDocument const& list) {
  std::vector<OnlineUpdate*> releases;
  for (QJsonValue const entry : list.array()) {
    QString const version = JsonAsText(entry["short_version"]);
    auto const [found, isNew] = m_Releases.try_emplace(version);
    OnlineUpdate& release = found->second;
    if (isNew) {
      release.Name = release.Version = version;
      release.ReleaseId = JsonAsText(entry["id"]);
      release.Provider = "App Center";
    }
    releases.push_back(&release);
    if (releases.size() == MaxReleases) break;
  }
  return releases;
}

void AppCenterUpdateManager::TakeDetails(OnlineUpdate& release, QJsonDocument const& details) const {
  if (release.State() == OnlineUpdateState::Downloading) return;
  bool isNumber = false;
  int const size = JsonAsText(details["size"]).toInt(&isNumber);
  if (!isNumber || size <= 0) return Log::Error(MODULE, u"Release {0} has no valid size", release.Version);
  release.Size = size;
  release.DownloadURL = details["install_url"].toString();
  release.FilePath = m_CacheFolder + '/' + EscapedId(release) + ".apk";
  bool const isPresent = QFileInfo(release.FilePath).size() == size;
  if (isPresent) Log::Debug(MODULE, u"App with version {0} is already downloaded", release.Version);
  release.SetState(isPresent ? OnlineUpdateState::Available : OnlineUpdateState::Offline);
}

void AppCenterUpdateManager::Download(OnlineUpdate& release) {
  if (release.State() != OnlineUpdateState::Offline) return;
  release.SetProgress(0);
  release.SetState(OnlineUpdateState::Downloading);
  m_Routines.Start(DownloadRelease(release));
}

Routine AppCenterUpdateManager::DownloadRelease(OnlineUpdate& release) {
  QFile part(PartPathOf(release.FilePath));
  double nextReport = 0;
  Routine request = m_Client.Get(QUrl(release.DownloadURL), release.Size, [&](QByteArray const& block) {
    if (part.write(block) != block.size()) throw FileError(part.fileName(), part.errorString());
    if (m_Frames.Time() < nextReport) return;
    nextReport = m_Frames.Time() + ProgressInterval;
    release.SetProgress(static_cast<double>(part.pos()) / static_cast<double>(release.Size));
  });
  try {
    QDir().mkpath(m_CacheFolder);
    if (!part.open(QIODevice::WriteOnly)) throw FileError(part.fileName(), part.errorString());
    co_await request;
    part.close();
    if (part.size() != release.Size) throw UpdateError("The download is incomplete");
    Routine storing = m_Background.Finish([partPath = part.fileName(), path = release.FilePath] {
      SyncFile(partPath);
      ReplaceFile(path, partPath);
    });
    co_await storing;
  } catch (std::runtime_error const& error) {
    Log::Error(MODULE, u"Downloading {0} failed: {1}", release.Version, QString::fromUtf8(error.what()));
    part.remove();
    release.SetState(OnlineUpdateState::Offline);
    DownloadFailed(release);
    co_return;
  }
  release.SetProgress(1);
  release.SetState(OnlineUpdateState::Available);
}

}  // namespace Kavrel::Orvo
