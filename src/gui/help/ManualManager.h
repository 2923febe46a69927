#pragma once

#include <QDateTime>
#include <optional>

#include "foundation/NotifyPropertyChangedBase.h"

namespace Kavrel::Orvo {

class ThreadHelper;

// Unpacks the manual that tools/pack-manual has made, when the cache has none or an older one. Main thread.
class ManualManager : public NotifyPropertyChangedBase {
  Q_OBJECT
  NOTIFIED_READONLY(bool, IsManualInCache)

 public:
  static constexpr char const* MODULE = "ManualManager";

  // The package folder holds Html.zip and Html.log.
  ManualManager(ThreadHelper& background, QString packageFolder, QString cacheFolder);

  QString ManualFolder() const { return m_CacheFolder + "/Manual"; }
  // Returns at once; the archive is unpacked on a worker. `silentFail`: a missing package is no error.
  void UnzipAndCopyManualToCache(bool silentFail);

  // The build date in a log. Empty without file or date; throws FileError for a date that cannot be read.
  static std::optional<QDateTime> ParseDateFromLog(QString const& path);

  Event<> CheckFailed;

 private:
  bool IsManualAlreadyInCache() const;

  ThreadHelper& m_Background;
  QString m_PackageFolder;
  QString m_CacheFolder;
};

}  // namespace Kavrel::Orvo
