#pragma once

#include "persistence/files/Storage.h"
#include "persistence/session/Session.h"

namespace Kavrel::Orvo {

// A newer version of the application wrote the measurement.
class IncompatibleMeasurement : public std::runtime_error {
 public:
  explicit IncompatibleMeasurement(QString const& version)
      : std::runtime_error("written by version " + version.toStdString()), MeasurementVersion(version) {}
  QString MeasurementVersion;
};

// The unpacked measurement does not fit on the disk.
class TooLargeMeasurement : public std::runtime_error {
 public:
  TooLargeMeasurement() : std::runtime_error("does not fit on the disk") {}
};

// A recording from outside is so long that its program would block the window and fill the memory.
class TooManyValues : public std::runtime_error {
 public:
  TooManyValues() : std::runtime_error("has too many values") {}
};

// Turns sessions into files and back. A finished measurement or a template is one archive of its tags, its document and
// its attached files. The running measurement of each program is a plain document with its tags beside it, in the
// temporary folder; its attached files stay where they are. All failures are exceptions.
class SaveLoadHandler {
 public:
  static constexpr char const* MODULE = "SaveLoadHandler";
  // 58 days at one reading a second. The values program holds all of them in memory.
  static constexpr qsizetype MaxLines = 5'000'000;

  SaveLoadHandler(Storage const& storage, SettingsManager const& settings, Lexicon const& texts)
      : m_Storage(storage), m_Settings(settings), m_Texts(texts) {}

  std::unique_ptr<Session> NewSession(ProgramType program) const;
  // With its own document and no files of its own: the attachments are those of the original.
  std::unique_ptr<Session> Copy(Session const& session) const;

  // Takes a snapshot of the measurement. The returned function writes it as a new archive among the measurements, on
  // any thread, and returns its path. The attached files must not change until then. In the temporary folder, the
  // archive replaces an earlier one of that name.
  std::function<QString()> PrepareArchive(Session const& session, Location location = Location::Measurements) const;
  QString TemporaryPath(ProgramType program) const;
  // Takes a snapshot of the running measurement. The returned function writes it: on any thread, one at a time.
  std::function<void()> PrepareTemporary(Session const& session);
  // The running measurement of a program and its backups, which earlier versions made.
  void RemoveTemporaryFiles(ProgramType program, bool eraseOnlyBackups = false) const;

  // Either form. A file that cannot be read leaves no attachments behind. An archive can be read on any thread;
  // `progress` is then called with the percentage and may throw to end it.
  std::unique_ptr<Session> Load(QString const& path, std::function<void(int percent)> const& progress = {}) const;
  // Moves an unreadable document to the logs, for the developers.
  void MoveToLogs(QString const& path) const;

 private:
  QString DataFolder() const;
  std::unique_ptr<Session> MakeSession(XmlElement document, MeasurementMeta meta) const;
  std::unique_ptr<Session> LoadArchive(QString const& path, std::function<void(int percent)> const& progress) const;
  std::unique_ptr<Session> LoadDocument(QString const& path) const;
  void AdoptAttachments(Session& session) const;
  QString FindAttachment(QString const& localPath, QString const& storedPath) const;
  void SyncAttachments(AttachmentMap const& attachments);
  // More than MaxLines readings. Such a recording opens again on the display unit that made it, and on no other: the
  // file lists the ids of its own.
  static bool IsLong(AttachmentMap const& attachments);
  QString LongRecordings() const { return DataFolder() + "/longRecordings.txt"; }
  bool IsOwnLongRecording(QString const& measurementId) const;

  Storage const& m_Storage;
  SettingsManager const& m_Settings;
  Lexicon const& m_Texts;
  // The state of the attached files at their last sync. Used by the returned functions only.
  std::map<QString, std::pair<qint64, QDateTime>> m_Synced;
};

}  // namespace Kavrel::Orvo
