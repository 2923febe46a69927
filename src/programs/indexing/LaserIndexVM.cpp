/*
 * Turns the states of the indexing's state machine into what the page shows: texts, buttons and
 * the animated scene. Each state that Fsm enters arrives in EnterState, which remembers its row of
 * the step table in m_Step; the buttons, the scene and the exit all work from that row. User
 * commands go the other way, as events to Fsm. Proceed takes a detour: the command only sets a
 * flag, and a later frame fires the event once the detector is ready.
 */
#include "programs/indexing/LaserIndexVM.h"

#include "devices/services/devices/Readiness.h"
#include "foundation/texts/Lexicon.h"
#include "foundation/types/ProgramTypeExtensions.h"
#include "gui/controls/devices/DeviceListWidgetVM.h"
#include "gui/controls/devices/LaserSettingsDialogVM.h"
#include "gui/dialogs/Dialogs.h"
#include "gui/framework/Frame.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/indexing/LaserIndexScene.h"

namespace Kavrel::Orvo::Indexing {

// Members are initialized in the order of their declaration, not of this list. MeasurementModel
// must stay declared before Fsm, the dialogs and the slot view models, which all receive it or
// parts of it.
LaserIndexVM::LaserIndexVM(ApplicationServices const& services, LaserIndexOffsets& offsets, ProgramType callingProgram,
                           std::int32_t laserSerial, ILaserSettingsStorage& laserSettings)
    : m_CallingProgramName(services.Lexicon[EnumName(callingProgram)]),
      m_ExitIcon(FactsOf(callingProgram).Icon),
      MeasurementModel(services, offsets, laserSerial, laserSettings),
      Fsm(services.DeviceManager, MeasurementModel),
      m_Services(services),
      m_Dialogs(services, MeasurementModel, Fsm),
      m_LaserSlotVM(MeasurementModel.LaserSlot,
                    {services.Units, services.Dialogs.Popups, MeasurementModel.Laser.Settings()},
                    services.Lexicon["DeviceSlot_Name_Laser"]),
      m_DetectorSlotVM(MeasurementModel.DetectorSlot, {services.Units, services.Dialogs.Popups},
                       services.Lexicon["DeviceSlot_Name_Detector"]),
      m_Filter(services.DeviceManager),
      m_Scene(services.Frames),
      m_DoubleTap(services.Frames),
      m_CallerFilterLevel(services.DeviceManager.CurrentFilterLevel()) {}

void LaserIndexVM::OnEnter() {
  m_DetectorSlotVM.OnEnter();
  m_LaserSlotVM.OnEnter();
  // Subscribed before Fsm.Initialize, so that a state entered during it is not missed.
  WhileShown(Fsm.Entered, [this](LaserIndexFSMState state) { EnterState(state); });
  WhileShown(MeasurementModel.DetectorSlot.DeviceDataUpdated, [this](auto&, auto&) { UpdateButtons(); });
  WhileShown(m_Scene.Ticked, [this](double) {
    // MustWait comes first because it also records the detector's pauses, which has to happen in
    // every frame. While it returns true, the flag stays set and the user's press is kept;
    // std::exchange then clears it, so that one press fires one event.
    if (!MustWait() && std::exchange(m_IsProceeding, false)) Fsm.Fire(LaserIndexFSMEvent::Proceed);
    UpdateScene();
  });
  Fsm.Initialize();
}

void LaserIndexVM::OnExit() {
  ViewModelBase::OnExit();
  // The state machine is still in another state if the module is stopped from outside and not by
  // the user.
  if (Fsm.Current() != LaserIndexFSMState::Exit) Fsm.Fire(LaserIndexFSMEvent::Close_Module);
  Fsm.Stop();
  // The device list holds a pointer to the detector's slot, so it is closed before the model is
  // shut down.
  m_Services.Dialogs.Popups.Close<DeviceListWidgetCollectionVM>();
  m_Services.Dialogs.Popups.Close<LaserSettingsDialogVM>();
  m_DetectorSlotVM.OnExit();
  m_LaserSlotVM.OnExit();
  MeasurementModel.Shutdown();
  m_Services.DeviceManager.SetCurrentFilterLevel(m_CallerFilterLevel);
}

void LaserIndexVM::EnterState(LaserIndexFSMState state) {
  Lexicon const& texts = m_Services.Lexicon;
  // A press that was still waiting belongs to the state just left and must not carry the user past
  // the new one.
  m_IsProceeding = false;
  if (LaserIndexStep const* const step = StepOf(state)) {
    m_Step = step;
    m_StepStart = m_Services.Frames.Time();
    SetPhase(Format(texts[step->IsVerification() ? "LaserCalibration_Verifying" : "LaserCalibration_Indexing"],
                    EnumName(step->Axis())));
    SetMessage(step->Message ? Format(texts[step->Message], EnumName(step->Axis())) : QString());
    SetDeviceDisconnected(false);
    UpdateScene();
  } else if (state == LaserIndexFSMState::DeviceDisconnected) {
    // m_Step and the phase are left as they are, so the scene goes on showing the interrupted
    // step.
    SetMessage(texts["LaserCalibration_DeviceDisconnected"]);
    SetDeviceDisconnected(true);
  }
  UpdateButtons();
}

void LaserIndexVM::UpdateButtons() {
  bool const isInStep = m_Step && !DeviceDisconnected();
  SetCanBack(isInStep && m_Step->HasBack());
  // A Calculation offers Back but no Proceed. An Adjust step without detector values does the same
  // until DeviceDataUpdated brings some.
  SetCanProceed(isInStep && m_Step->Kind != StepKind::Calculation && m_Step->Kind != StepKind::Done &&
                (!m_Step->NeedsDetector() || MeasurementModel.Detector.DetectorHasValues()));
}

void LaserIndexVM::UpdateScene() {
  auto const tilt = [this](SpiritLevelDirection direction) {
    auto const axis = MeasurementModel.Axis(direction);
    // The model may have no axis to offer; the scene then gets NoValue as the tilt.
    return axis ? axis->Tilt.Value() : NoValue;
  };
  m_Scene.Show(LaserIndexScene(*m_Step, m_Services.Frames.Time() - m_StepStart, tilt(SpiritLevelDirection::X),
                               tilt(SpiritLevelDirection::Y)));
}

bool LaserIndexVM::MustWait() {
  double const now = m_Services.Frames.Time();
  // Moves along with the time while the radio pauses. If the last pausing frame was at 12 s, a
  // step that needs the detector waits until 12 s plus SettlingTimeAfterPause; other steps do not
  // wait.
  if (IsPausing(MeasurementModel.DetectorSlot.Selected())) m_PauseEnd = now;
  return m_Step->NeedsDetector() && now < m_PauseEnd + SettlingTimeAfterPause;
}

void LaserIndexVM::Exit() {
  // The laser has stored both axes, and no verification is under way.
  bool const isDone = m_Step->Kind == StepKind::Finished || m_Step->Kind == StepKind::Done;
  // m_Step outlives a disconnection, so a device lost in one of these two steps does not bring up
  // the question.
  if (isDone)
    Fsm.Fire(LaserIndexFSMEvent::Close_Module);
  else
    m_Dialogs.AskToExit();
}

void LaserIndexVM::ShowHelp() { m_Services.Frame.Root.ShowHelp("OrvoKem_CALIBRATE"); }

void LaserIndexVM::ShowDetectors() {
  ShowDeviceListsInWindow(m_Services.Dialogs.Popups, m_Services.DeviceManager, {&MeasurementModel.DetectorSlot});
}

}  // namespace Kavrel::Orvo::Indexing
