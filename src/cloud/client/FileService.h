#pragma once

#include "cloud/client/CirraneClient.h"

namespace Kavrel::Orvo::Cirrane {

// The live list of the display unit's cloud files. It is subscribed in pages, which overlap by one file. The last
// page is kept empty, so that new files always have a page to appear in.
class FileService {
 public:
  static constexpr char const* MODULE = "FileService";
  static constexpr int TakeNoOfFiles = 50;
  static constexpr int LimitNoOfFiles = TakeNoOfFiles + 1;

  FileService(FrameLoop& frames, CirraneClient& client, ResCache& resources);

  // Lists the files anew. Throws what the client throws.
  Routine InitializeAsync();
  void Clear();

  // In the cloud's order, each once.
  std::vector<CirraneFileInfo> const& Files() const;
  bool DoesFileExistInCloud(QByteArray const& md5) const;

  // At most once a frame.
  Event<> FilesChanged;

 private:
  bool NeedsPage() const;
  Routine AddPages();
  Routine KeepSparePage();
  bool IsIncomplete(QString const& page) const;
  Routine CompletePages();
  void Invalidate();

  CirraneClient& m_Client;
  ResCache& m_Resources;
  QStringList m_Pages;
  bool m_HasEnded = false;  // the service answered a page with no collection
  bool m_HasChanged = false;
  mutable QHash<QString, CirraneFileInfo> m_Parsed;  // by resource id
  mutable std::optional<std::vector<CirraneFileInfo>> m_Files;
  std::vector<Subscription> m_Subscriptions;
  Routines m_Routines;
};

}  // namespace Kavrel::Orvo::Cirrane
