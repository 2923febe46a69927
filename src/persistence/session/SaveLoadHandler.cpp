#include "persistence/session/SaveLoadHandler.h"

#include <QDir>
#include <QRegularExpression>

#include "foundation/Log.h"
#include "persistence/files/FileNames.h"
#include "platform/Files.h"

namespace Kavrel::Orvo {
namespace {

int constexpr MaxNameBytes = 200;  // leaves space for a number and the extension in a file name

QString FileName(QString const& measurementName) {
  static QRegularExpression const refusedBySticks("[\\\\\\x00-\\x1F]");
  QString name = ReplaceIllegalCharacters(measurementName.trimmed(), "_").replace(refusedBySticks, "_");
  while (name.toUtf8().size() > MaxNameBytes || (!name.isEmpty() && name.back().isHighSurrogate())) name.chop(1);
  return name.isEmpty() ? MeasurementStorage::NoValueString : name;
}

bool Holds(QString const& path, QByteArray const& content) {
  QFile file(path);
  return file.open(QIODevice::ReadOnly) && file.readAll() == content;
}

}  // namespace

QString SaveLoadHandler::DataFolder() const { return QFileInfo(m_Storage.GetPath(Location::Root)).canonicalFilePath(); }

std::unique_ptr<Session> SaveLoadHandler::NewSession(ProgramType program) const {
  MeasurementStorage measurement;
  measurement.Type = program;
  measurement.Name = MeasurementStorage::NoValueString;
  measurement.SimulatedUnits = MeasurementStorage::NoSimulatedUnits;
  return std::make_unique<Session>(DataFolder(), m_Settings, m_Texts, std::move(measurement));
}

std::unique_ptr<Session> SaveLoadHandler::Copy(Session const& session) const {
  return std::make_unique<Session>(DataFolder(), m_Settings, m_Texts,
                                   FromXml<MeasurementStorage>(ToXml(session.Measurement)), session.Meta);
}

std::function<QString()> SaveLoadHandler::PrepareArchive(Session const& session, Location location) const {
  MeasurementStorage document = session.Measurement;
  // The files' paths on this disk must not get into the archive.
  for (auto& [localPath, path] : document.Externals) path.clear();
  return [this, location, name = session.Name(), id = session.MeasurementId(), document = ToXmlElement(document),
          tags = ToXml(session.Meta), attachments = session.Measurement.Externals] {
    if (IsLong(attachments)) {
      QFile own(LongRecordings());
      if (!own.open(QIODevice::Append) || own.write(id.toLatin1() + '\n') < 0 || !own.flush())
        throw FileError(own.fileName(), own.errorString());
    }
    ZipWriter archive;
    archive.Add("meta.xml", tags);
    archive.Add("data.xml", document.ToBytes());
    for (auto const& [localPath, path] : attachments) {
      if (QFile::exists(path))
        archive.AddFile(localPath.mid(1), path);
      else
        Log::Warn(MODULE, u"Attached file is missing: {0}", path);
    }
    QString const folder = m_Storage.GetPath(location), file = FileName(name) + ".zip";
    QDir().mkpath(folder);
    QString const path = location == Location::Temp ? folder + '/' + file : TakeUniqueFilePath(folder, file, "_rev");
    archive.Write(path);
    Log::Debug(MODULE, u"Data stored at : {0}", path);
    return path;
  };
}

bool SaveLoadHandler::IsLong(AttachmentMap const& attachments) {
  return std::ranges::any_of(attachments, [](auto const& attachment) {
    QFile file(attachment.second);
    if (file.size() <= MaxLines || !file.open(QIODevice::ReadOnly)) return false;
    qsizetype lines = 0;
    for (QByteArray block; lines <= MaxLines && !(block = file.read(1 << 20)).isEmpty();) lines += block.count('\n');
    return lines > MaxLines;
  });
}

QString SaveLoadHandler::TemporaryPath(ProgramType program) const {
  return m_Storage.GetPath(Location::Temp) + '/' + EnumName(program) + ".xml";
}

std::function<void()> SaveLoadHandler::PrepareTemporary(Session const& session) {
  return [this, program = session.ProgramType(), document = ToXmlElement(session.Measurement),
          tags = ToXml(session.Meta), attachments = session.Measurement.Externals] {
    QString const path = TemporaryPath(program);
    QString const tagPath = MeasurementMeta::PathBeside(path);
    QDir().mkpath(QFileInfo(path).path());
    SyncAttachments(attachments);
    bool const hasTags = Holds(tagPath, tags);
    QByteArray const content = document.ToBytes();
    // While a recording runs, often only the attached readings have grown.
    if (!hasTags || !Holds(path, content)) {
      WriteFileSafely(path, [&](QString const& partPath) {
        WriteFile(partPath, content);
        // The tags of another measurement must never be beside this document, not even for a moment. They are removed
        // only now, so that they stay with their own document when the disk is full.
        if (!hasTags) QFile::remove(tagPath);
      });
    }
    if (!hasTags) WriteFileSafely(tagPath, tags);
    RemoveTemporaryFiles(program, true);
  };
}

// A document that names a file must not reach the disk before the file's content does: the readings of the last
// seconds, or the photos of an archive that was just opened.
void SaveLoadHandler::SyncAttachments(AttachmentMap const& attachments) {
  for (auto const& [localPath, path] : attachments) {
    QFileInfo const file(path);
    std::pair const state(file.size(), file.lastModified());
    if (auto& synced = m_Synced[path]; synced != state) {
      SyncIfThere(path);  // it may be deleted at any moment
      synced = state;
    }
  }
}

void SaveLoadHandler::RemoveTemporaryFiles(ProgramType program, bool eraseOnlyBackups) const {
  for (QFileInfo const& file : m_Storage.GetMeasurementFilesOfType(Location::Temp, program, true)) {
    if (eraseOnlyBackups && !file.fileName().contains("_backup")) continue;
    if (!QFile::remove(file.filePath())) Log::Error(MODULE, u"Cannot be deleted: {0}", file.filePath());
  }
}

void SaveLoadHandler::MoveToLogs(QString const& path) const {
  QString const name = m_Storage.AddTimeSuffix(QFileInfo(path).fileName());
  QString const target = GetUniqueFilePath(m_Storage.LogsPath(), name, "_");
  try {
    // The names of its session folders may have been in the damaged part. So none of the program's may be erased.
    QString const program = QFileInfo(path).baseName().section('_', 0, 0);
    QStringList const folders = QDir(m_Storage.GetPath(Location::Sessions)).entryList({program + "_*"}, QDir::Dirs);
    WriteFileSafely(target + ".folders", folders.join('\n').toUtf8());
  } catch (FileError const& error) {
    Log::Exception(MODULE, error);
  }
  if (!QFile::rename(path, target)) Log::Error(MODULE, u"Cannot be moved to {0}: {1}", target, path);
}

}  // namespace Kavrel::Orvo
