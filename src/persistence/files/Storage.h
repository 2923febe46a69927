#pragma once

#include <QDateTime>
#include <QFileInfo>
#include <QString>
#include <functional>
#include <vector>

#include "configuration/SettingsManager.h"
#include "foundation/types/Enumerations.h"
#include "persistence/files/FileOrigins.h"
#include "platform/Host.h"

namespace Kavrel::Orvo {

// The places where files are kept or found.
enum class Location { Root, Media, Backgrounds, Measurements, Temp, USB, Sessions, SDCard, DCIMCamera, Cirrane };

// A search for files. In the pattern "*" stands for any characters and "?" for one; letter case is ignored, since
// some cameras and computers write "DSC_1.JPG" as well. A depth of n also searches sub-folders down to n levels.
struct FileSource {
  QString SearchPattern;
  Orvo::Location Location;
  int RecursionDepth = 0;
};

// The folder where the memory stick that was plugged in last is mounted; empty without one. The system's files are
// below `systemFolder`.
QString FindUsbFolder(QString const& systemFolder = {});

// The application's folders and the files in them. Listings never fail: a missing folder is empty.
class Storage {
 public:
  static constexpr char const* MODULE = "Storage";

  // Makes the folders that the application writes to. Nothing may be writing there yet.
  Storage(
      QString dataFolder, SettingsManager const& settings, Host& host,
      std::function<QString()> findUsbFolder = [] { return FindUsbFolder(); });

  // Empty when there is no such folder: no stick is plugged in, or the files are in the cloud.
  QString GetPath(Location location) const;
  QString LogsPath() const { return m_DataFolder + "/Logs"; }
  bool IsLocationAvailable(Location location) const;
  // Bytes for the application's data; empty when the host doesn't know.
  std::optional<qint64> FreeSpace() const { return m_Host.FreeSpace(m_DataFolder); }

  static QDateTime Created(QFileInfo const& file);
  // Without hidden files, and on a stick without links; the oldest first.
  QFileInfoList GetFileList(FileSource const& source) const;
  // The listings of all sources, in their order.
  QFileInfoList GetFileList(std::vector<FileSource> const& sources) const;
  // The running measurement of a program, then its backups, the newest first; with `includeMeta` also their tag files.
  // With `useZipFormat` the archives of its measurements instead.
  QFileInfoList GetMeasurementFilesOfType(Location location, ProgramType program, bool includeMeta,
                                          bool useZipFormat = false) const;

  // Where a copy of the file can be written. A file that is there stays: the copy then has the time in its name. Throws
  // FileError when the location is not available.
  QString PathForCopy(QString const& fromPath, Location toLocation) const;
  // Throws FileError.
  void DeleteFile(QString const& path) const;
  void DeleteFiles(FileSource const& source) const;

  // "Media/Shot.png" as "Media/Shot_03-05-2024 14_07_09.png", in the user's date and time formats.
  QString AddTimeSuffix(QString const& filePath) const;

  FileOrigins& Origins() const { return m_Origins; }

  // Where a file from outside belongs: pictures to the media, everything else to the measurements.
  static Location GetDefaultLocationForFile(QString const& filePath);

 private:
  QString m_DataFolder;
  SettingsManager const& m_Settings;
  Host& m_Host;
  std::function<QString()> m_FindUsbFolder;
  mutable FileOrigins m_Origins;
};

}  // namespace Kavrel::Orvo
