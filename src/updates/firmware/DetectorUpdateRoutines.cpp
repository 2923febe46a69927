#include "configuration/ConfigManager.h"
#include "foundation/Log.h"
#include "updates/firmware/DetectorUpdateFSM.h"

namespace Kavrel::Orvo {

static constexpr char const* UnconfirmedUpdates = "detector.unconfirmedupdates";

Routine DetectorUpdateFSM::ConnectLoop() {
  for (int attempt = 1; attempt <= ConnectAttempts; ++attempt) {
    Log::Debug(MODULE, u"Connect attempt {0}", attempt);
    m_Swdl.Connect(m_Serial);
    co_await Seconds(1);
    if (m_Swdl.Connected()) break;
  }
}

// Aborts a procedure that takes too long; its result is then false.
Routine DetectorUpdateFSM::AwaitProcedure() {
  for (int waited = 0; m_Swdl.IsActive() && waited < AnswerTime; ++waited) co_await Seconds(1);
  m_Swdl.Abort();
}

// Ends when the procedure has ended or stalled.
Routine DetectorUpdateFSM::WatchTransfer(int firstPercent) {
  qint64 const total = m_Firmware.File->FwLength;
  qint64 last = -1;
  for (int unchanged = 0; m_Swdl.IsActive();) {
    if (m_Swdl.Length() != last) {
      last = m_Swdl.Length();
      unchanged = 0;
    } else if (unchanged++ > ComTimeoutTime) {
      break;
    }
    // The last sector of an image may be padded.
    UpdateProgress(static_cast<double>(std::min<qint64>(firstPercent + 50 * std::min(last, total) / total, 100)));
    co_await Seconds(1);
  }
}

Routine DetectorUpdateFSM::GetDetectorFwInfo() {
  Log::Debug(MODULE, u"Accessing detector {0}", m_Serial);
  co_await ConnectLoop();
  if (m_Swdl.Connected() && Unconfirmed().contains(m_Serial)) {
    // The order to restart may have been lost. Another update would erase the detector's only valid program.
    m_Swdl.Reboot();
    co_await Seconds(5);  // until the old link has ended
    co_await AwaitNewFirmware();
    if (m_Swdl.Result()) SetUnconfirmed({});  // a detector with its old program has rejected the new one
  }
  m_Swdl.GetDetectorInfo();
  co_await AwaitProcedure();
  if (m_Swdl.Result())
    m_Machine.Fire(Trigger::Connected);
  else
    UpdateFeedback(Feedback::NoConnectResponse);
}

Routine DetectorUpdateFSM::StoreDetectorFw() {
  LogUpdate("Attempting to update");
  if (!m_Store.IsStarted) UpdateProgress(0);
  co_await ConnectLoop();
  if (!m_Swdl.Connected()) co_return m_Machine.Fire(Trigger::ProcedurePassive);
  // A late answer may have completed a halted store; its result is then valid.
  if (std::exchange(m_Store.IsStarted, true))
    m_Swdl.Resume();
  else
    m_Swdl.Store(*m_Firmware.File, m_ChunkSize);
  co_await WatchTransfer(1);
  Log::Debug(MODULE, u"Store done! Result={0}", m_Swdl.Result());
  if (m_Swdl.Result())
    m_Machine.Fire(Trigger::FwSent);
  else if (m_Swdl.IsActive())
    m_Machine.Fire(Trigger::ProcedurePassive);
  else
    UpdateFeedback(Feedback::StoreError);
}

Routine DetectorUpdateFSM::VerifyDetectorFw() {
  if (!m_Verify.IsStarted) UpdateProgress(50);
  co_await ConnectLoop();
  if (!m_Swdl.Connected()) co_return m_Machine.Fire(Trigger::ProcedurePassive);
  if (std::exchange(m_Verify.IsStarted, true))
    m_Swdl.Resume();
  else
    m_Swdl.Verify(*m_Firmware.File, m_ChunkSize);
  co_await WatchTransfer(51);
  Log::Debug(MODULE, u"Verify done! Result={0}", m_Swdl.Result());
  UpdateProgress(100);
  if (m_Swdl.Result())
    m_Machine.Fire(Trigger::FwVerified);
  else if (m_Swdl.IsActive())
    m_Machine.Fire(Trigger::ProcedurePassive);
  else
    UpdateFeedback(Feedback::VerifyingFailed);
}

Routine DetectorUpdateFSM::ActivateDetectorFw() {
  SetUnconfirmed(FileVersion().toString());
  // It must be on the disk before the detector gives up its old program. Reading the text waits for that.
  if (m_Service.Config.LoadConfig(UnconfirmedUpdates).toUtf8() != ToXml(Unconfirmed())) {
    SetUnconfirmed({});
    co_return UpdateFeedback(Feedback::StoreError);
  }
  m_Swdl.Activate();
  // If the link is lost after the order to invalidate, the detector must still be restarted.
  for (int resumes = 0;; ++resumes) {
    for (int waited = 0; m_Swdl.IsActive() && waited < ComTimeoutTime; ++waited) co_await Seconds(1);
    if (!m_Swdl.IsActive() || resumes == MaxAutoResumes) break;
    co_await ConnectLoop();
    m_Swdl.Resume();
  }
  m_Swdl.Abort();
  Log::Debug(MODULE, u"Activate done! Result={0}", m_Swdl.Result());
  if (!m_Swdl.Result()) co_return UpdateFeedback(Feedback::ActivateError);

  co_await AwaitNewFirmware();
  if (RunsNewFirmware()) {
    // The same version again does not show that the detector has restarted.
    if (m_Swdl.Info().FwVersion != m_Detector.FwVersion) SetUnconfirmed({});
    co_return m_Machine.Fire(Trigger::FwActivated);
  }
  Log::Error(MODULE, u"{0} did not restart with firmware {1}", m_Serial, NewFWVersion());
  UpdateFeedback(Feedback::ActivateError);
}

// After an order to restart, which may be lost. The detector may also reject the image. Until its old link has ended,
// it is reported with the old version.
Routine DetectorUpdateFSM::AwaitNewFirmware() {
  FrameLoop const& frames = m_Service.Messages.Frames();
  for (int orders = 0;; ++orders) {
    for (double const end = frames.Time() + RestartTime; frames.Time() < end;) {
      co_await ConnectLoop();
      m_Swdl.GetDetectorInfo();
      co_await AwaitProcedure();
      if (RunsNewFirmware()) co_return;
    }
    if (orders == MaxAutoResumes) co_return;
    if (m_Swdl.Result()) m_Swdl.Reboot();
  }
}

// A detector reports three numbers; a file may have more or fewer.
bool DetectorUpdateFSM::RunsNewFirmware() const {
  if (!m_Swdl.Result()) return false;
  auto const expected = QVersionNumber::fromString(Unconfirmed()[m_Serial]);
  return expected.isNull() ||
         m_Swdl.Info().FwVersion ==
             QVersionNumber(expected.majorVersion(), expected.minorVersion(), expected.microVersion());
}

std::map<std::int32_t, QString> DetectorUpdateFSM::Unconfirmed() const {
  return m_Service.Config.LoadConfig<std::map<std::int32_t, QString>>(UnconfirmedUpdates);
}

void DetectorUpdateFSM::SetUnconfirmed(std::optional<QString> const& version) {
  auto detectors = Unconfirmed();
  detectors.erase(m_Serial);
  if (version) detectors[m_Serial] = *version;
  m_Service.Config.SaveConfig(UnconfirmedUpdates, detectors);
}

}  // namespace Kavrel::Orvo
