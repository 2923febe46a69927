// The entry and exit actions of the shaft program's states.
#include "devices/services/devices/DeviceSuperSystem.h"
#include "gui/dialogs/Dialogs.h"
#include "persistence/document/HorizontalShaftPart.h"
#include "persistence/session/SessionManager.h"
#include "programs/shaft/ShaftDeviceSlots.h"
#include "programs/shaft/ShaftProgram.h"
#include "programs/shaft/prepare/PreparePageVM.h"
#include "programs/shaft/result/AdjustPageViewModel.h"
#include "programs/shaft/scene/ShaftSceneFSM.h"

namespace Kavrel::Orvo::Shaft {

// The actions of a state run in the order in which they are added; the scene is notified after them.
void ShaftProgram::DefineStepActions() {
  using State = ShaftFSMState;
  using Page = ShaftSuperState;
  LayoutRootViewModel& root = Services.Frame.Root;
  m_Events.push_back(FSM.Entered.Subscribe([this](State state) { Scene->EnterState(state); }));
  m_Events.push_back(FSM.Left.Subscribe([this](State state) { Scene->ExitState(state); }));

  FSM.In(State::Running).On(ShaftFSMEvent::RefreshMachines).Do([this] { Scene->RefreshSetup(); });
  FSM.In(State::Start).OnEntry([this] {
    ConfigMeasurementAction();
    RestoreSessionState();
  });
  for (State const state : {State::LockFeet, State::MachineChoice, State::AdjustmentGuide, State::Exit}) {
    FSM.In(state).OnEntry([this] { CloseSideMenu(); });
  }
  for (auto const& [state, page] :
       std::initializer_list<std::pair<State, Page>>{{State::PrepareIdle, Page::Prepare},
                                                     {State::ThermalCompCoupling, Page::ThermalCompCoupling},
                                                     {State::ThermalCompMachine, Page::ThermalCompMachine},
                                                     {State::MachineChoice, Page::MachineChoice},
                                                     {State::LockFeet, Page::LockFeet},
                                                     {State::Measure, Page::Measure},
                                                     {State::Result, Page::Result},
                                                     {State::Adjust, Page::Adjust},
                                                     {State::ShimView, Page::ShimView},
                                                     {State::AdjustmentGuide, Page::AdjustmentGuide},
                                                     {State::Report, Page::Report}}) {
    FSM.In(state).OnEntry([this, step = page] { SetApplicationState(step); });
  }
  for (State const state : {State::ThermalCompCoupling, State::ThermalCompMachine, State::AdjustmentGuide}) {
    FSM.In(state).OnEntry([&root] { root.SetTitleAreaIsVisible(false); }).OnExit([&root] {
      root.SetTitleAreaIsVisible(true);
    });
  }
  for (State const state :
       {State::ThermalCompCoupling, State::ThermalCompMachine, State::DistanceInput, State::Report}) {
    FSM.In(state).OnExit([&root] { root.CloseSidebar(LayoutRootViewModel::Right); });
  }
  for (State const state : {State::Prepare, State::DistanceInput, State::Measure}) {
    FSM.In(state).OnExit([this] { Services.Frame.Focus.ClearFocus(); });
  }
  // Only Back leaves the shim view.
  FSM.In(State::ShimView).OnEntry([&root] { root.SetTitleAreaIsEnabled(false); }).OnExit([&root] {
    root.SetTitleAreaIsEnabled(true);
  });
  FSM.In(State::SoftFoot).OnEntry([this] { StartSoftfoot(); });
  // The page of a vertical machine, which comes before the transitions of the enclosing states.
  for (auto const event : {ShaftFSMEvent::Prepare, ShaftFSMEvent::Measure, ShaftFSMEvent::Result, ShaftFSMEvent::Report,
                           ShaftFSMEvent::ShimView}) {
    FSM.In(State::AdjustVH)
        .On(event)
        .If([this] { return m_AdjustViewModel->MustAskBeforeLeaving(); })
        .Do([this, event] { m_AdjustViewModel->AskBeforeLeaving([this, event] { SendEvent(event); }); });
  }
}

void ShaftProgram::DefinePrepareActions() {
  using State = ShaftFSMState;
  FSM.In(State::Prepare)
      .OnEntry([this] {
        Services.Frame.Focus.ClearFocus();
        DataModel.SetCurrentVeruMenuItem({});
        // A train of more than three machines accepts fewer kinds of detectors.
        m_SetupChangedInPrepare = DataModel.UpdateNeeded.Subscribe([this](UpdateFlags flags) {
          if (HasFlag(flags, UpdateFlags::MachineSetup)) ConfigMeasurementAction();
        });
      })
      .OnExit([this] {
        m_SetupChangedInPrepare.Reset();
        LockCardanFoot();
      });
  for (auto const event : {ShaftFSMEvent::Measure, ShaftFSMEvent::Result, ShaftFSMEvent::Adjust, ShaftFSMEvent::Report,
                           ShaftFSMEvent::AdjustmentGuide}) {
    FSM.In(State::Prepare).On(event).If([this] { return m_PrepareVM->Mounting.IsNeeded(); }).Do([this, event] {
      m_PrepareVM->Mounting.Ask([this, event] { SendEvent(event); });
    });
  }
  FSM.In(State::VeruMenu).OnEntry([this](int button) { OpenVeruMenu(button); }).OnExit([this] {
    CloseSideMenu();
    Services.Frame.Root.SetFocusRingIsShowing(false);
    m_PrepareVM->SetShowVeruButtons(true);
  });
  auto const setEnteringDistance = [this](bool isEntering) {
    m_PrepareVM->FieldMngr.SetupFieldsLargeText(!isEntering);
    m_PrepareVM->SetShowVeruButtons(!isEntering);
  };
  FSM.In(State::DistanceInput).OnEntry([=] { setEnteringDistance(true); }).OnExit([=] { setEnteringDistance(false); });
  FSM.In(State::MachineChoice).OnExit([this] {
    LockCardanFoot();
    Scene->RefreshSetup();
    m_PrepareVM->FieldMngr.CreateFields();
  });
}

void ShaftProgram::ConfigMeasurementAction() {
  Services.DeviceSuperSystem.StopMeasuring();
  Services.DeviceManager.Configure(DevicePriority::Persistent,
                                   ShaftDeviceSlots(DataModel.Mode(), DataModel.MachineCount(), Services));
  if (!DataModel.IsLocked()) Services.DeviceSuperSystem.StartMeasuring();
}

// Only the measuring step is resumed.
void ShaftProgram::RestoreSessionState() {
  SessionState const* const stored = Services.Sessions.GetSessionState(ProgramName());
  auto const was = [stored](ShaftSuperState state) { return stored && stored->State == static_cast<int>(state); };
  bool const wasMeasuring = was(ShaftSuperState::Measure) || was(ShaftSuperState::Softfoot);
  // An early version did not store the coupling. The detectors are probably still where the last value was taken.
  if (!DataModel.Part().CurrentCoupling && wasMeasuring && !DataModel.IsBackFromSoftfoot()) {
    DataModel.SetCurrentCouplingIndex(DataModel.Instances().back()->Index());
  }
  // Where the job goes on. Once all are measured, that may be any: the current one was perhaps only looked at.
  int const next =
      was(ShaftSuperState::Softfoot) ? DataModel.CurrentCouplingIndex() : DataModel.NextCouplingToMeasure();
  if (was(ShaftSuperState::Softfoot) || DataModel.MustBeMeasured(next)) DataModel.Detectors.Send(next);
  SendEvent(ShaftFSMEvent::Prepare);
  if (!wasMeasuring || DataModel.IsLocked()) return;
  MeasurementModel.InstanceHandler.Resume();
  SendEvent(ShaftFSMEvent::Measure);
}

void ShaftProgram::OpenVeruMenu(int button) {
  DataModel.SetCurrentVeruMenuItem(button + 2 * DataModel.FirstPrepareMachine());
  Services.Dialogs.MessageArea.Hide();
  OpenSideMenu(m_PrepareVM->VeruMenu());
  Services.Frame.Root.SetSidebarOverlayIsVisible(false);
  Services.Frame.Root.SetFocusRing(true, 0.36);
  m_PrepareVM->SetShowVeruButtons(false);
}

// A cardan's movable machine turns about one foot.
void ShaftProgram::LockCardanFoot() {
  LockedFeetDataModel& feet = DataModel.LockedFeet();
  if (DataModel.IsDetachedCardan() && DataModel.CurrentFootCount(1) > 0 && feet.CountOnMachine(1) == 0) {
    feet.LockFoot(1, 0);
  }
}

void ShaftProgram::StartSoftfoot() {
  Services.DeviceSuperSystem.StopMeasuring();
  Services.Sessions.SelectedCouplingIndex = DataModel.CurrentCouplingIndex();
  Services.Sessions.PushSessionState(ProgramName(), static_cast<int>(ShaftSuperState::Softfoot));
  SetCurrentVM(nullptr);
  Services.Sessions.StartProgram(ProgramType::Softfoot);
}

}  // namespace Kavrel::Orvo::Shaft
