#pragma once

#include <QDateTime>
#include <QHash>
#include <map>

#include "persistence/files/FileTag.h"

namespace Kavrel::Orvo {

// What the application knows of a file without opening it: its type and its tags.
struct FileMeta {
  FileType Type = FileType::Invalid;
  QStringList Tags;
  bool IsMeasurement = false;
  std::optional<ProgramType> Program{};  // of a file of the type Measurement
  // When a finished measurement or a report was made, on whatever display unit; of other files, when they came here.
  // Empty for files in the cloud.
  QDateTime Date{};

  bool IsFavorite() const { return Tags.contains(FileTag::Favorite); }
  bool IsTemplate() const { return Tags.contains(FileTag::Template); }
};

// A template has the icon of its program, too.
QString GetIconForMeta(FileMeta const& meta);

// The description of the tags of a stored measurement.
FileMeta MeasurementFileMeta(QStringList const& tags);

// Descriptions of local files. A measurement's tags are read from its archive, again only when the file has changed.
// A file that cannot be read is Invalid. Lives on the main thread.
class FileMetaReader {
 public:
  FileMeta GetFileMeta(QString const& path);

 private:
  struct Entry {
    qint64 Size;
    std::pair<QDateTime, QDateTime> Times;
    FileMeta Meta;
  };
  QHash<QString, Entry> m_Known;
};

// The cloud service keeps tags as pairs: "Program", "Category" and "Code"; a free tag is its own key.
using CloudTags = std::map<QString, QString>;
FileMeta FromCloudTags(CloudTags const& tags);
CloudTags ToCloudTags(FileMeta const& meta);

// The identity that a measurement file carries in its document; null when it has none. The cloud tag "MeasurementId".
QString ReadMeasurementId(QString const& path);

}  // namespace Kavrel::Orvo
