#include "updates/firmware/DetectorUpdateFSM.h"

#include "foundation/Log.h"

namespace Kavrel::Orvo {

std::unique_ptr<DetectorUpdateFSM> DetectorUpdateService::GetDetectorUpdater() const {
  return std::make_unique<DetectorUpdateFSM>(*this);
}

DetectorUpdateFSM::DetectorUpdateFSM(DetectorUpdateService const& service)
    : m_Service(service), m_Swdl(service.Messages), m_Routines(service.Messages.Frames()) {
  using S = State;
  using T = Trigger;
  auto& m = m_Machine;
  m.In(S::Updating)
      .Contains({S::Connecting, S::Connected, S::UserConfirm, S::SendingFW, S::SendingHalted, S::VerifyingFW,
                 S::VerifyingHalted, S::ActivatingFW});
  m.In(S::Init).On(T::Connect).GoTo(S::Connecting);
  m.In(S::Connecting).On(T::Connected).GoTo(S::Connected);
  m.In(S::Connecting).On(T::SerialRejected).GoTo(S::Init);
  m.In(S::Connected).On(T::UpdateApproved).GoTo(S::UserConfirm);
  m.In(S::UserConfirm).On(T::PerformUpdate).GoTo(S::SendingFW);
  m.In(S::SendingFW).On(T::FwSent).GoTo(S::VerifyingFW);
  m.In(S::SendingFW).On(T::ProcedurePassive).GoTo(S::SendingHalted);
  m.In(S::VerifyingFW).On(T::FwVerified).GoTo(S::ActivatingFW);
  m.In(S::VerifyingFW).On(T::ProcedurePassive).GoTo(S::VerifyingHalted);
  m.In(S::ActivatingFW).On(T::FwActivated).GoTo(S::Done);
  for (T const resume : {T::Resume, T::AutoAction}) {
    m.In(S::SendingHalted).On(resume).GoTo(S::SendingFW);
    m.In(S::VerifyingHalted).On(resume).GoTo(S::VerifyingFW);
  }
  for (S const state : {S::SendingHalted, S::VerifyingHalted}) m.In(state).OnExit([this] { m_CanResume = false; });
  for (S const state : {S::Updating, S::Done}) m.In(state).On(T::Cancel).GoTo(S::Init);

  auto const run = [this](Feedback feedback, Routine (DetectorUpdateFSM::*routine)()) {
    return [this, feedback, routine] {
      UpdateFeedback(feedback);
      m_Routines.Start((this->*routine)());
    };
  };
  m.In(S::Init).OnEntry([this] { OnInit(); }).OnExit([this] { m_Ready = false; });
  m.In(S::Connecting).OnEntry(run(Feedback::Connecting, &DetectorUpdateFSM::GetDetectorFwInfo));
  m.In(S::Connected).OnEntry([this] { Decide(); });
  m.In(S::UserConfirm).OnExit([this] { m_UpdateAvailable = false; }).OnEntry([this] {
    m_UpdateAvailable = true;
    UpdateFeedback(Feedback::UserConfirmUpdate);
  });
  m.In(S::SendingFW).OnEntry(run(Feedback::SendingFW, &DetectorUpdateFSM::StoreDetectorFw));
  m.In(S::SendingHalted).OnEntry([this] { OnHalted(m_Store, Feedback::SendingHalted); });
  m.In(S::VerifyingFW).OnEntry(run(Feedback::VerifyingFW, &DetectorUpdateFSM::VerifyDetectorFw));
  m.In(S::VerifyingHalted).OnEntry([this] { OnHalted(m_Verify, Feedback::VerifyingFailed); });
  m.In(S::ActivatingFW).OnEntry(run(Feedback::ActivatingFW, &DetectorUpdateFSM::ActivateDetectorFw));
  m.In(S::Done).OnEntry([this] {
    LogUpdate("Successfully updated");
    UpdateFeedback(Feedback::UpdateDone);
  });
  m_Failed = m.Failed.Subscribe([](std::exception_ptr const& error) { Log::Exception(MODULE, error); });
  m.Start(S::Init);
}

void DetectorUpdateFSM::StartUpdate(std::int32_t serial) {
  if (!m_Ready) return Log::Error(MODULE, u"FSM already running for serial number: {0}", m_Serial);
  m_Serial = serial;
  m_Machine.Fire(Trigger::Connect);
}

void DetectorUpdateFSM::PerformUpdate() {
  if (m_UpdateAvailable) return m_Machine.Fire(Trigger::PerformUpdate);
  Log::Error(MODULE, u"Attempting to perform an update when no update is ready to install.");
}

void DetectorUpdateFSM::OnInit() {
  m_Routines.StopAll();
  m_Swdl.Abort();
  m_Store = m_Verify = Transfer();
  m_Firmware = {};
  m_Ready = true;
  UpdateFeedback(Feedback::Init);
}

void DetectorUpdateFSM::Decide() {
  m_Detector = m_Swdl.Info();
  m_ChunkSize = 128;
  UpdateFeedback(Feedback::Connected);

  bool const isDeveloper = m_Service.IsDeveloperMode();
  if (FWId() == "31-7720" && m_Detector.FwVersion < QVersionNumber(2, 0)) {
    if (!isDeveloper || m_Detector.FwVersion < QVersionNumber(1, 2)) return UpdateFeedback(Feedback::CannotUpdate);
    m_ChunkSize = 64;
  }

  m_Firmware = FindFirmware(FWId(), m_Service.UsbFolder(), m_Service.PackagedFolder);
  if (m_Firmware.File && !FitsDetector(*m_Firmware.File)) {
    Log::Error(MODULE, u"Invalid FW file at {0}", m_Firmware.Path);
    m_Firmware.File.reset();
    m_Firmware.HasInvalidFile = true;
  }
  if (!m_Firmware.File || (!IsNewer() && !isDeveloper)) return UpdateFeedback(Feedback::NoUpdateAvailable);
  if (!m_Service.HasAccessCode()) return UpdateFeedback(Feedback::NoAccessCode);
  UpdateFeedback(Feedback::UpdateAvailable);
  m_Machine.Fire(Trigger::UpdateApproved);
}

bool DetectorUpdateFSM::FitsDetector(SwdlFile const& file) const {
  return file.FwLength > 0 && file.FwId == FWId() && (m_Service.IsDeveloperMode() || !FileVersion().isNull());
}

// Null unless the text consists of dotted numbers.
QVersionNumber DetectorUpdateFSM::FileVersion() const {
  QString const text = NewFWVersion().trimmed();
  qsizetype end = 0;
  auto const version = QVersionNumber::fromString(text, &end);
  return end == text.size() ? version : QVersionNumber();
}

void DetectorUpdateFSM::OnHalted(Transfer& transfer, Feedback feedback) {
  if (transfer.AutoResumes-- > 0) {
    Log::Debug(MODULE, u"Auto resume of the transfer");
    return m_Machine.Fire(Trigger::AutoAction);
  }
  transfer.AutoResumes = MaxAutoResumes;
  m_CanResume = true;
  UpdateFeedback(feedback);
}

void DetectorUpdateFSM::LogUpdate(char const* what) const {
  Log::Info(MODULE, u"{0} {1}:{2}. {3} -> {4}", what, FWId(), m_Serial, FWVersion(), NewFWVersion());
}

}  // namespace Kavrel::Orvo
