#pragma once

#include <QUuid>
#include <vector>

#include "persistence/files/FileMeta.h"
#include "platform/Event.h"

namespace Kavrel::Orvo {

// A file that is stored in the cloud service. All of it is outside input.
struct CirraneFileInfo {
  QUuid Id;
  QString Name;
  QDateTime CreateDate;
  CloudTags Tags;
};

// What the screens need of the cloud service. Main thread.
class ICirraneFacade {
 public:
  virtual ~ICirraneFacade() = default;

  virtual bool IsPaired() const = 0;
  // Empty while not connected.
  virtual std::vector<CirraneFileInfo> Files() const = 0;
  virtual void GetFileAsync(QUuid const& fileId, QString const& destinationPath,
                            std::function<void(bool isDownloaded)> const& done) = 0;

  Event<> FilesChanged;
};

// Stands in for the cloud client.
class UnpairedCirraneFacade : public ICirraneFacade {
 public:
  bool IsPaired() const override { return false; }
  std::vector<CirraneFileInfo> Files() const override { return {}; }
  void GetFileAsync(QUuid const&, QString const&, std::function<void(bool)> const& done) override { done(false); }
};

}  // namespace Kavrel::Orvo
