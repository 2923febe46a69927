#pragma once

#include <vector>

#include "foundation/NotifyPropertyChangedBase.h"

namespace Kavrel::Orvo {

enum class OnlineUpdateState {
  Unavailable,  // listed; the details are not known yet
  Offline,      // not downloaded
  Downloading,
  Available  // the file is present
};

// One release of the application. Only its manager changes it.
class OnlineUpdate : public NotifyPropertyChangedBase {
  Q_OBJECT
  NOTIFIED(double, Progress)  // of the download, 0 to 1
  NOTIFIED(Kavrel::Orvo::OnlineUpdateState, State)

 public:
  QString Name;
  QString Version;
  QString ReleaseId;
  QString Provider;
  QString DownloadURL;
  QString FilePath;
  qint64 Size = 0;  // bytes
};

// Lists and downloads releases of the application. It owns them for its whole life. Main thread.
class UpdateManager {
 public:
  virtual ~UpdateManager() = default;

  // Refreshes the list.
  virtual void DoUpdate() = 0;
  // Does nothing unless the release is Offline.
  virtual void Download(OnlineUpdate& release) = 0;

  Event<std::vector<OnlineUpdate*> const&> UpdatesAvailable;
  // The release is Offline again.
  Event<OnlineUpdate&> DownloadFailed;
};

}  // namespace Kavrel::Orvo
