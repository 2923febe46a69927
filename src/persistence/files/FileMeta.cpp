#include "persistence/files/FileMeta.h"

#include <QFileInfo>
#include <QXmlStreamReader>

#include "foundation/Log.h"
#include "foundation/types/ProgramTypeExtensions.h"
#include "persistence/document/MeasurementMeta.h"
#include "persistence/files/Storage.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo {
namespace {

qint64 constexpr MaxDocumentBytes = 64 << 20;

FileMeta MediaFileMeta(FileType type) { return {type, {'@' + EnumName(type)}}; }

// The file of a program without files of its own stays Invalid.
void SetProgram(FileMeta& meta, ProgramType program) {
  if (!FactsOf(program).Icon) return;
  meta.Type = FileType::Measurement;
  meta.Program = program;
}

// Empty when it can't be right: some tools write no times into archives, and a clock may have been wrong.
QDateTime Plausible(QDateTime const& time) {
  return time.date().year() > 1980 && time < QDateTime::currentDateTime().addDays(1) ? time : QDateTime();
}

// A file that came by e-mail has lost its time, but the archive still holds the day. Of that day, the file's own time
// is the more exact one.
QDateTime FinishingTime(ZipReader const& archive, QDateTime const& fileTime) {
  ZipEntry const* const document = archive.Find(u"data.xml");
  QDateTime const stored = Plausible(QDateTime::fromSecsSinceEpoch(document ? document->Time : 0));
  return stored.isValid() && stored.date() != fileTime.date() ? stored : Plausible(fileTime);
}

FileMeta ReadFileMeta(QFileInfo const& file) {
  QString const extension = file.suffix().toLower();
  if (extension == "jpeg" || extension == "jpg" || extension == "png") return MediaFileMeta(FileType::Image);
  if (extension == "pdf" || extension == "xlsx") {
    FileMeta meta = MediaFileMeta(extension == "pdf" ? FileType::Pdf : FileType::Excel);
    meta.Date = Plausible(file.lastModified());
    return meta;
  }
  if (extension != "zip") return {};
  try {
    ZipReader const archive(file.filePath());
    auto const stored = ZipMeta(archive);
    if (!stored) return {};
    FileMeta meta = MeasurementFileMeta(stored->Tags);
    if (!meta.IsTemplate()) meta.Date = FinishingTime(archive, file.lastModified());
    return meta;
  } catch (std::exception const& exception) {
    Log::Exception("File", exception);
    return {};
  }
}

}  // namespace

QString GetIconForMeta(FileMeta const& meta) {
  if (meta.Type == FileType::Invalid) return "Icon.Folder";
  return meta.Program ? FactsOf(*meta.Program).Icon : FileTag::IconKeyForTag('@' + EnumName(meta.Type));
}

FileMeta MeasurementFileMeta(QStringList const& tags) {
  FileMeta meta{FileType::Invalid, tags, true};
  // Earlier versions stored a code as it was printed.
  for (QString& tag : meta.Tags) {
    if (tag.startsWith(FileTag::QR)) tag = FileTag::QR + FileTag::CodeText(tag.sliced(FileTag::QR.size()));
  }
  for (QString const& tag : tags) {
    if (auto const program = AsProgramType(tag)) {
      SetProgram(meta, *program);
      break;
    }
  }
  if (!meta.IsTemplate()) meta.Tags << FileTag::Measurement;
  return meta;
}

FileMeta FileMetaReader::GetFileMeta(QString const& path) {
  QFileInfo const file(path);
  auto const known = m_Known.constFind(path);
  // A copy has the second time from its original. Some file systems keep only that one.
  std::pair const times(file.metadataChangeTime(), file.lastModified());
  if (known != m_Known.cend() && known->Size == file.size() && known->Times == times) return known->Meta;
  FileMeta meta = ReadFileMeta(file);
  if (!meta.Date.isValid()) meta.Date = Storage::Created(file);
  return m_Known.insert(path, {file.size(), times, meta})->Meta;
}

FileMeta FromCloudTags(CloudTags const& tags) {
  FileMeta meta;
  for (auto const& [key, value] : tags) {
    if (key == "MeasurementId") continue;
    if (key == "Code")
      meta.Tags.prepend(FileTag::QR + FileTag::CodeText(value));
    else
      meta.Tags << (value.startsWith('@') ? value : '@' + value);
  }
  auto const find = [&tags](char const* key) {
    auto const found = tags.find(key);
    return '@' + (found != tags.end() ? found->second : QString());
  };
  QString const category = find("Category");
  if (category == FileTag::Measurement || category == FileTag::Template) {
    if (auto const program = AsProgramType(find("Program"))) SetProgram(meta, *program);
    meta.IsMeasurement = true;
  } else {
    for (FileType const type : {FileType::Image, FileType::Pdf, FileType::Excel}) {
      if (category == '@' + EnumName(type)) meta.Type = type;
    }
  }
  return meta;
}

CloudTags ToCloudTags(FileMeta const& meta) {
  CloudTags tags;
  for (QString const& tag : meta.Tags) {
    if (AsProgramType(tag))
      tags.try_emplace("Program", tag.mid(1));
    else if (FileTag::AllCategoryTags().contains(tag))
      tags.try_emplace("Category", tag.mid(1));
    else if (tag.startsWith(FileTag::QR))
      tags.try_emplace("Code", tag.mid(FileTag::QR.size()));
    else
      tags.try_emplace(tag, tag);
  }
  return tags;
}

QString ReadMeasurementId(QString const& path) {
  try {
    QXmlStreamReader document = ReadXml(ZipReader(path).Read(u"data.xml", MaxDocumentBytes));
    if (document.readNextStartElement()) return document.attributes().value("MeasurementId").toString();
  } catch (std::exception const& exception) {
    Log::Exception("File", exception);
  }
  return {};
}

}  // namespace Kavrel::Orvo
