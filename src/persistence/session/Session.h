#pragma once

#include "configuration/SettingsManager.h"
#include "persistence/document/MeasurementMeta.h"
#include "persistence/document/MeasurementStorage.h"

namespace Kavrel::Orvo {

// An attached file: its path within the measurement, such as "/Media/a.jpg", and the file on this disk.
struct FileRef {
  QString LocalPath;
  QString PhysicalPath;
};

// Ordinary photos and thermal pictures, which have "THERMAL" in their names.
enum class MediaType { Camera, IR };

// An open measurement: its document, its tags and the attached files, which are in a folder of its own until it is
// finished. Lives on the main thread.
class Session {
 public:
  // The document of a new measurement, or one that was read. The folder is the application's data folder.
  Session(QString const& dataFolder, SettingsManager const& settings, Lexicon const& texts,
          MeasurementStorage measurement, MeasurementMeta meta = {});
  Session(Session const&) = delete;
  Session& operator=(Session const&) = delete;

  MeasurementStorage Measurement;
  MeasurementMeta Meta;
  bool IsLocked = false;     // finished: nothing may be changed
  QString ListedName;        // of its file, once it is finished: the name, perhaps with a number
  QByteArray SignatureData;  // the operator's signature for the next report; never stored
  // The measurement is finished, and its program is to ask whether the job goes on or another one begins.
  bool IsToBeChanged = false;
  // Of shafts and belts, whose reports say how the machine was found.
  bool OffersNewCheck() const;
  // The loaded document named a data file that does not exist.
  bool AreReadingsMissing = false;

  // Raise it after changing the document, which is then saved soon. SetNotes and changes of photos raise it.
  Event<> SessionChanged;

  Orvo::ProgramType ProgramType() const { return Measurement.Type; }
  QString const& Name() const { return Measurement.Name; }
  void SetName(QString const& name) { Measurement.Name = name; }
  QString const& Notes() const { return Measurement.Notes; }
  void SetNotes(QString const& notes);
  std::optional<QDateTime> const& Timestamp() const { return Measurement.Timestamp; }
  bool HasTimestamp() const { return Measurement.Timestamp.has_value(); }
  QString MeasurementId() const { return XmlText::Write(Measurement.MeasurementId); }

  // "Shaft alignment - 03-05-2024 14:07", and as a name for a file, with "14_07".
  QString StandardizedName(QDateTime const& time) const;
  QString StandardizedFileName(QDateTime const& time) const;
  // The name without the time that the application has appended.
  QString GivenName() const;
  // The user has named it: that is not just the name of the program.
  bool HasOwnName() const;
  // The name to finish the measurement with: the standardized one, or the user's with the time in place of an earlier
  // one. A name from which the user has deleted the time stays as it is.
  QString ProposedName(QDateTime const& time) const;
  void SetNameAndTime(QString const& name, QDateTime const& time);
  void Unlock();
  void UpdateVersionID();

  // Whether the readings of this unit are made up.
  bool IsSimulatedUnit(std::int32_t serialNumber) const;
  // The measurement has changed while this unit was chosen.
  void AddSimulatedUnit(std::int32_t serialNumber);

  // The first part of that class; null without one.
  template <std::derived_from<MachinePart> Part>
  std::shared_ptr<Part> GetPart() const {
    for (auto const& part : Measurement.MachineParts) {
      if (auto found = std::dynamic_pointer_cast<Part>(part)) return found;
    }
    return nullptr;
  }
  template <std::derived_from<MachinePart> Part>
  bool HasPart() const {
    return GetPart<Part>() != nullptr;
  }
  void AddPart(std::shared_ptr<MachinePart> part) { Measurement.MachineParts.push_back(std::move(part)); }

  // The folder of the session's files. Created with the first one.
  QString const& FullTempPath() const { return m_Folder; }
  // Registers a file; the caller then writes it. Throws FileError for a path outside the session's folder.
  FileRef LinkAttachment(QString const& localPath);
  std::optional<FileRef> GetAttachmentFileRef(QString const& localPath) const;
  // Copies a file into a folder of the measurement, such as "/Media/". Returns its path there. A file that is there
  // already is not copied again; another one of the same name stays, and the new one gets a number.
  QString CreateAttachment(QString const& path, QString const& targetFolder = QStringLiteral("/"));
  // The files stay on the disk until the measurement is erased.
  void UnlinkAttachments(QStringList const& localPaths);
  // Deletes the file too.
  void RemoveAttachment(QString const& localPath);

  // Copies a photo into the measurement. Returns its path there.
  QString AddMedia(QString const& path);
  // The same for a picture of the report, after those chosen before.
  QString AddToReport(QString const& path);
  // Chooses the pictures of the report; with an empty list it has none.
  void SetReportRefs(QStringList const& paths) { PrepareReportRefs(paths)()(); }
  // The same in three steps, so that a worker can do the copying. The returned function copies the files, on any
  // thread; what it returns then chooses them, on the main thread.
  std::function<std::function<void()>()> PrepareReportRefs(QStringList const& paths);
  // The report shows none, but the measurement keeps those that it showed. If it showed none, all stay.
  void TakePhotosOffReport();
  // The chosen pictures or, before any choice, the latest photo and the latest thermal picture.
  QStringList GetAllReportRefs() const;
  std::vector<FileRef> ReportPhotos(MediaType type) const;
  bool AnyReportRefs(MediaType type) const;
  std::optional<FileRef> GetMostRecentImageRef(MediaType type) const;

 private:
  QString TimeText(QDateTime const& time) const;
  QString NameWithTime(QString const& name, QDateTime const& time) const;

  SettingsManager const& m_Settings;
  Lexicon const& m_Texts;
  QString m_Folder;
};

}  // namespace Kavrel::Orvo
