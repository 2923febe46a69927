#pragma once

#include <QThreadPool>
#include <atomic>
#include <deque>

#include "persistence/document/SessionState.h"
#include "persistence/session/SaveLoadHandler.h"
#include "platform/FrameLoop.h"

namespace Kavrel::Orvo {

// What the session manager needs of the screen.
class IProgramHost {
 public:
  virtual ~IProgramHost() = default;
  // Replaces the running program; the new one calls FinishedLoading when it is ready.
  virtual void LoadProgram(ProgramType program) = 0;
  // Makes the running program, if there is one, leave its measurement.
  virtual void ExitProgram() = 0;
};

struct LoadedEventArgs {
  QString LoadedProgramName;  // in the user's language
  bool IsFastLoading;
};

enum class ResultType { Success, FileNotFound, Invalid, Incompatible, TooLarge, TooManyValues, Cancelled };

struct LoadSessionResult {
  Orvo::ResultType ResultType;
  QString Data{};  // of an incompatible measurement: the version that wrote it

  bool Successful() const { return ResultType == Orvo::ResultType::Success; }
};

// A measurement that a worker reads. The main thread may show the progress and set IsAborted; the rest is there once
// HasEnded is true. What is not opened then leaves no files.
struct LoadingSession {
  ~LoadingSession();

  QString Path;
  std::atomic<int> Percent = 0;
  std::atomic<bool> IsAborted = false;
  std::atomic<bool> HasEnded = false;
  LoadSessionResult Result{ResultType::Success};
  std::unique_ptr<Orvo::Session> Session;  // null when it could not be read, and once it is open
};

// Owns the open measurement and keeps it safe: every change is stored soon, a finished measurement becomes a file of
// its own. Starts the programs. Lives on the main thread.
//
// The functions that store at once wait for the disk. They throw if the measurement could not be stored; the session is
// then unchanged. Those with an `ended` can write in the background instead: it is called once, on the main thread,
// with null or with what went wrong.
class SessionManager : public NotifyPropertyChangedBase {
  Q_OBJECT
  Q_PROPERTY(bool IsLocked READ IsLocked NOTIFY IsLockedChanged)
  // Hidden modes for developers and for the maker's service.
  NOTIFIED(bool, IsDeveloperMode)
  NOTIFIED(bool, IsService)

 public:
  static constexpr char const* MODULE = "SessionManager";

  // Seconds.
  static constexpr double AutoSaveDelay = 1;
  static constexpr double RetryDelay = 10;
  static constexpr double FastLoadingDelay = 0.6;
  static constexpr double SlowLoadingDelay = 1.2;

  using Ended = std::function<void(std::exception_ptr error)>;
  // With the path of the new file, whose name may have got a number.
  using Created = std::function<void(std::exception_ptr error, QString const& path)>;

  SessionManager(FrameLoop& frames, Storage const& storage, SettingsManager const& settings, Lexicon const& texts,
                 Host& host, IProgramHost& programs);
  ~SessionManager() override;

  // Null without an open measurement.
  Session* CurrentSession() const { return m_Session.get(); }
  bool IsLocked() const { return m_Session && m_Session->IsLocked; }
  // Those in the settings, or for a finished measurement those stored in it.
  QString OperatorName() const;
  QString CompanyName() const;
  // The coupling that the shaft program hands to the soft foot program.
  int SelectedCouplingIndex = 0;

  void StartSession(ProgramType program);
  // A failure leaves no session, and is logged.
  LoadSessionResult LoadSession(QString const& path);
  // The same for finished measurements, without holding up the window: they may have large attached files. The first
  // reads it, the second opens it. Start or load nothing else while it is being read.
  std::shared_ptr<LoadingSession> StartLoading(QString const& path);
  LoadSessionResult FinishLoading(LoadingSession& loading);
  // Leaves a measurement that was only looked at; nothing is stored. The files of a finished one are erased: they are
  // in its archive.
  void DropSession();
  // Moves aside an interrupted measurement that can't be opened now; it and its attached files are kept. Returns its
  // new path. Throws FileError.
  QString SetAside(QString const& path) const;
  // Stores what is not stored yet, then makes the program leave. A new measurement that is still as its program started
  // it is not kept: nobody wants to continue it.
  void EndSession(Ended const& ended = {});
  // The same when it can't be stored: what changed since the last time is lost.
  void AbandonSession();

  // Stores the measurement in the background after so many seconds, or sooner if an earlier call asked for that. With 0
  // it is stored from the next frame on; one write at a time. A failure goes to the loop's ActionFailed; the next try
  // follows after RetryDelay.
  void AutoSave(double wait = AutoSaveDelay);
  // The measurement could be stored the last time, and now it cannot. Not raised for a failure that a caller gets.
  Event<> AutoSaveFailed;
  void CompleteAutoSave();
  // Until what is being written in the background has been written, and has been reported.
  void WaitForDisk();
  // A finished measurement, a template or photos are being written.
  bool IsStoring() const { return !m_Awaited.empty(); }
  // Something of the open measurement has been stored since it was begun, unlocked or made from a template.
  bool HasStored() const { return *m_HasStored; }
  // Stores the measurement at once, and returns its path. With `useZipFormat` as an archive: a running one in the
  // temporary folder.
  QString Save(bool useZipFormat = false);
  // Finishes the measurement: a new file among the measurements. `qr` is the code of its label; an empty one keeps the
  // present label. Nothing can be changed while it is being written; "IsLocked" is raised when the file is on the disk.
  void LockAndSave(QString const& qr, Ended const& ended = {});
  // A finished measurement goes on as the running one of its program; its file stays. Stored in the background.
  void Unlock();
  // The same for another job.
  void EditCopy();
  // The next check of the machine, with only the set-up of the finished one. No program may be open: it would read what
  // is removed.
  void BeginNewCheck();
  // Stores the set-up of the measurement, without its readings, as a file to start others from.
  void CreateTemplate(QString const& name, bool includePhotos, bool includeNotes, bool includeShortCut,
                      QString const& qr, Created const& ended = {});
  // Copies the pictures into the measurement and chooses them for its report, in the background.
  void SetReportRefs(QStringList const& paths, Ended const& ended);

  // The steps at which programs resume: that of a program, then that of a program started from it. They are kept until
  // the next new measurement, also when the application is restarted. Finished measurements have none.
  SessionState const* GetSessionState(QString const& programName);
  // The outer program's, which leads to the others; null without any.
  SessionState const* ActiveSession() { return States().get(); }
  // Replaces the program's step and drops those of the programs started from it.
  void PushSessionState(QString const& programName, int state);
  // Drops the innermost program's; the outer program's stays.
  void PopSessionState();

  // Shows that the program is loading, and loads it a little later. Without a program: that of the measurement.
  void StartProgram(ProgramType program);
  void StartProgram();
  // Called by the program that has been loaded.
  void FinishedLoading();
  Event<LoadedEventArgs const&> StartedLoading;
  Event<> StoppedLoading;

  Q_SIGNAL void IsLockedChanged();

 private:
  void SetCurrentSession(std::unique_ptr<Session> session);
  void CloseBeforeLoading();
  void OpenLoaded(std::unique_ptr<Session> session, QString const& path);
  std::unique_ptr<Session> TryToLoad(QString const& path, LoadSessionResult& result,
                                     std::function<void(int percent)> const& progress = {}) const;
  std::unique_ptr<Session> LoadBackupOf(QString const& path) const;
  void EraseSessionFolders(ProgramType program) const;
  QByteArray Content() const;
  bool HasToBeStored();
  void SaveInBackground();
  void WriteInBackground(std::function<void()> work);
  void SaveThen(Ended const& ended);
  void WriteThen(std::function<void()> write, Ended written, Ended const& ended);
  void DoAfterLast(Ended const& next);
  void WaitFor(std::function<void(Ended const& ended)> const& storing);
  void ReportWritten();
  void FinishAwaited();

  std::unique_ptr<SessionState>& States();
  void WriteStates();
  void ForgetStates();
  QString StatesPath() const { return m_Storage.GetPath(Location::Temp) + "/SessionState.xml"; }

  FrameLoop& m_Frames;
  Storage const& m_Storage;
  SettingsManager const& m_Settings;
  Lexicon const& m_Texts;
  Host& m_Host;
  IProgramHost& m_Programs;
  SaveLoadHandler m_Files;

  std::unique_ptr<Session> m_Session;
  Subscription m_SessionChanged;
  // The user waits for these writes, the oldest first.
  struct AwaitedWrite {
    Ended Report;
    std::exception_ptr Error{};
    std::atomic<bool> HasEnded = false;
  };
  std::deque<std::shared_ptr<AwaitedWrite>> m_Awaited;
  bool m_IsNew = false;        // until its program has started
  QByteArray m_StartContent;   // of a new measurement, once its program has started
  bool m_IsUntouched = false;  // it is still as its program started it
  FrameLoop::Ticket m_AutoSave = 0;
  double m_AutoSaveTime = 0;  // when m_AutoSave is due
  std::atomic<bool> m_IsFailing = false;
  // Replaced with the measurement: the write of an earlier one may still be running.
  std::shared_ptr<std::atomic<bool>> m_HasStored = std::make_shared<std::atomic<bool>>(false);
  std::unique_ptr<SessionState> m_States;
  FrameLoop::Ticket m_Start = 0;
  QThreadPool m_Writer;  // one thread, so that files are written in order
};

}  // namespace Kavrel::Orvo
