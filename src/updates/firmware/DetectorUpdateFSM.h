#pragma once

#include "platform/Routine.h"
#include "platform/StateMachine.h"
#include "updates/firmware/DetectorUpdateService.h"
#include "updates/firmware/FirmwareSearch.h"
#include "updates/firmware/SwdlCom.h"

namespace Kavrel::Orvo {

enum class DetectorUpdateFeedback {
  Init,
  Connecting,
  SerialRejected,
  Connected,
  CannotUpdate,
  UpdateAvailable,
  NoUpdateAvailable,
  UserConfirmUpdate,
  SendingHalted,
  SendingFW,
  VerifyingFW,
  VerifyingFailed,
  ActivatingFW,
  UpdateDone,
  NoConnectResponse,
  StoreError,
  ActivateError,
  NoAccessCode
};

// Updates the firmware of one detector after another: connects, finds a newer file, waits for the user, then stores,
// verifies and activates it. Destroying it aborts a transfer. Main thread.
class DetectorUpdateFSM {
 public:
  static constexpr char const* MODULE = "DetectorUpdate";

  explicit DetectorUpdateFSM(DetectorUpdateService const& service);

  void StartUpdate(std::int32_t serial);
  void PerformUpdate();
  void Cancel() { m_Machine.Fire(Trigger::Cancel); }
  void Resume() { m_Machine.Fire(Trigger::Resume); }

  // Accepts a new detector.
  bool Ready() const { return m_Ready; }
  // Waits for PerformUpdate.
  bool UpdateAvailable() const { return m_UpdateAvailable; }
  // A stalled transfer waits for Resume. After any other problem the update must start again.
  bool CanResume() const { return m_CanResume; }
  std::int32_t Serial() const { return m_Serial; }
  QString FWId() const { return m_Detector.FwId; }
  QString FWVersion() const { return m_Detector.FwVersion.toString(); }
  QString NewFWVersion() const { return m_Firmware.File ? m_Firmware.File->FwVersion : QString(); }
  FoundFirmware const& Firmware() const { return m_Firmware; }
  // Only developer mode offers a file that is not newer.
  bool IsNewer() const { return m_Detector.FwVersion < FileVersion(); }

  Event<DetectorUpdateFeedback> UpdateFeedback;
  Event<double> UpdateProgress;  // percent

 private:
  enum class State {
    Init,
    Updating,
    Connecting,
    Connected,
    UserConfirm,
    SendingFW,
    SendingHalted,
    VerifyingFW,
    VerifyingHalted,
    ActivatingFW,
    Done
  };
  enum class Trigger {
    AutoAction,
    SerialRejected,
    Connected,
    UpdateApproved,
    FwSent,
    FwVerified,
    FwActivated,
    ProcedurePassive,
    Cancel,
    Resume,
    PerformUpdate,
    Connect
  };
  using Feedback = DetectorUpdateFeedback;

  static constexpr int MaxAutoResumes = 3;
  static constexpr int ConnectAttempts = 45;  // one a second
  static constexpr int ComTimeoutTime = 10;   // unchanged one-second polls before a procedure counts as stalled
  static constexpr double AnswerTime = 30;    // s for the information
  static constexpr double RestartTime = 40;   // s for the detector to come back with the new firmware

  // The store or the verify of one run.
  struct Transfer {
    bool IsStarted = false;
    int AutoResumes = MaxAutoResumes;
  };

  void OnInit();
  void Decide();
  bool FitsDetector(SwdlFile const& file) const;
  QVersionNumber FileVersion() const;
  void OnHalted(Transfer& transfer, Feedback feedback);
  void LogUpdate(char const* what) const;

  Routine ConnectLoop();
  Routine AwaitProcedure();
  Routine WatchTransfer(int firstPercent);
  Routine GetDetectorFwInfo();
  Routine StoreDetectorFw();
  Routine VerifyDetectorFw();
  Routine ActivateDetectorFw();
  Routine AwaitNewFirmware();
  bool RunsNewFirmware() const;

  // The detectors that were ordered to give up their program and have not reported the new one, with its version. The
  // new one may be stored in the detector without being started, so they are remembered when the application ends.
  std::map<std::int32_t, QString> Unconfirmed() const;
  void SetUnconfirmed(std::optional<QString> const& version);

  DetectorUpdateService const& m_Service;
  SwdlCom m_Swdl;
  std::int32_t m_Serial = 0;
  DetectorFwInfo m_Detector;  // before the update
  FoundFirmware m_Firmware;
  int m_ChunkSize = 0;  // bytes
  Transfer m_Store, m_Verify;
  bool m_Ready = false, m_UpdateAvailable = false, m_CanResume = false;
  StateMachine<State, Trigger> m_Machine;
  Subscription m_Failed;
  Routines m_Routines;
};

}  // namespace Kavrel::Orvo
