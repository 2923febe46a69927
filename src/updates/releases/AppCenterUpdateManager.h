#pragma once

#include <map>

#include "updates/releases/ReleaseServiceClient.h"
#include "updates/releases/UpdateManager.h"

class QJsonDocument;

namespace Kavrel::Orvo {

class Host;
class ThreadHelper;

// The releases for this model of display unit at the app-distribution service. They are downloaded, never installed:
// nothing checks their signature.
class AppCenterUpdateManager : public UpdateManager {
 public:
  static constexpr char const* MODULE = "AppCenterUpdateManager";
  static constexpr std::size_t MaxReleases = 31;
  static constexpr qint64 MaxAnswerSize = 8 << 20;  // bytes of JSON
  static constexpr double ProgressInterval = 0.25;  // s

  struct Settings {
    QString BaseAddress;  // with "https://"
    QString ApiToken;
    QString CacheFolder;
    std::function<bool()> IsConnected = IsConnectedToNetwork;
  };

  AppCenterUpdateManager(FrameLoop& frames, ThreadHelper& background, Host const& host, Settings const& settings);

  // Does nothing while a refresh is running.
  void DoUpdate() override;
  void Download(OnlineUpdate& release) override;
  bool IsRefreshing() const { return m_Routines.IsRunning(m_Refresh); }

 private:
  QString ReleasesPath() const;
  Routine GetJson(QString path, QJsonDocument& answer);
  Routine RefreshList();
  std::vector<OnlineUpdate*> TakeReleases(QJsonDocument const& list);
  void TakeDetails(OnlineUpdate& release, QJsonDocument const& details) const;
  Routine DownloadRelease(OnlineUpdate& release);

  FrameLoop& m_Frames;
  ThreadHelper& m_Background;
  Host const& m_Host;
  QString const m_CacheFolder;
  std::function<bool()> const m_IsConnected;
  ReleaseServiceClient m_Client;
  std::map<QString, OnlineUpdate> m_Releases;  // by short version
  Routines::Handle m_Refresh = 0;
  Routines m_Routines;
};

}  // namespace Kavrel::Orvo
