#pragma once

#include <QString>
#include <QStringList>

#include "foundation/Log.h"

namespace Kavrel::Orvo {

// The log file "logFile.txt" and its archives, one for each day: "logFile.2026-03-01.txt". The newest 30 stay.
// The file is open only while a line is written, so that it can be read and packed at any time.
class OrvoFileTarget {
 public:
  static constexpr int MaxArchiveFiles = 30;
  // Further lines of the day are dropped: a fault that repeats all the time must not fill the disk.
  static constexpr long MaxFileBytes = 20 << 20;

  explicit OrvoFileTarget(QString const& folder);

  void Write(LogLine const& line);
  // The live file first, then the archives from the newest to the oldest.
  QStringList Files() const;

 private:
  void Archive(QString const& day);

  QString m_Folder;
  QString m_Day;        // "yyyy-MM-dd" of the lines in the live file
  int m_LostLines = 0;  // since the disk is full
};

}  // namespace Kavrel::Orvo
