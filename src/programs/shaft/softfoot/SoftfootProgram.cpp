#include "programs/shaft/softfoot/SoftfootProgram.h"

#include "devices/bus/catalogue/DetectorDatabase.h"
#include "devices/services/devices/DeviceSuperSystem.h"
#include "foundation/texts/Lexicon.h"
#include "gui/framework/Frame.h"
#include "persistence/session/SessionManager.h"
#include "programs/framework/Alerts.h"

namespace Kavrel::Orvo::Shaft {

SoftfootProgram::SoftfootProgram(ApplicationServices const& services)
    : ProgramBase(services),
      MeasurementModel(services.DeviceManager, services.Frames),
      DataModel(services.Sessions, services.Sessions.SelectedCouplingIndex, &MeasurementModel),
      FSM(services.Frames, [this] { return DataModel.IsLocked(); }),
      Stage(DataModel, MeasurementModel, services.Frames),
      SoftfootPrepareVM(*this),
      SoftfootMeasurementVM(*this),
      SoftfootResultVM(*this) {
  for (int index = 1; index <= FootModel::Count; ++index) {
    FootModel const foot(index);
    ValueVMs.Add(
        std::make_unique<SoftfootValueBoxVM>(index, DataModel.Letter(foot.Machine) + QString::number(foot.Number)));
  }

  FSM.In(SoftfootFSMState::Start).OnEntry([this] { ConfigureDevices(); }).OnEntry([this] { RestoreSessionState(); });
  FSM.In(SoftfootFSMState::Prepare).OnEntry([this] { SetApplicationState(SoftfootSuperState::Prepare); });
  FSM.In(SoftfootFSMState::Measure).OnEntry([this] { SetApplicationState(SoftfootSuperState::Measure); });
  FSM.In(SoftfootFSMState::Result).OnEntry([this] { SetApplicationState(SoftfootSuperState::Result); });
  FSM.In(SoftfootFSMState::Exit).OnEntry([this] { LoadPreviousProgram(); });

  CurrentVariable = DataModel.IsDetachedCardan() ? "CARDAN_SOFTFOOT"
                    : DataModel.IsTrain()        ? "TRAIN_SOFTFOOT"
                                                 : "HORIZONTAL_SOFTFOOT";
}

void SoftfootProgram::OnPrepare() {
  m_MeasuringTasks = {&AddStep(FSM, SoftfootFSMEvent::Prepare, "Icon.Prepare", "Prepare"),
                      &AddStep(FSM, SoftfootFSMEvent::Measure, "Icon.Measure", "Measure")};
  AddStep(FSM, SoftfootFSMEvent::Result, "SoftfootResultIcon", "Result");
  for (WorkflowTask* const task : m_MeasuringTasks) task->SetIsEnabled(!DataModel.IsLocked());

  // On each of these the base class has just shown the name of the measurement's own program.
  auto const showTitle = [this] { Services.Frame.Root.SetTitle(Services.Lexicon["Softfoot"]); };
  m_Events.push_back(Services.Sessions.CurrentSession()->SessionChanged.Subscribe(showTitle));
  m_Events.push_back(Services.Lexicon.OnChangeLanguage.Subscribe(showTitle));
  showTitle();

  m_Events.push_back(FSM.Entered.Subscribe([this](SoftfootFSMState state) { Stage.EnterState(state); }));
  m_Events.push_back(DataModel.ValueChanged.Subscribe([this](int, double) { UpdateValueBoxes(); }));
  m_Events.push_back(DataModel.SubscribePropertyChanged([this](auto&, auto) { UpdateValueBoxes(); }));
  m_Events.push_back(DataModel.StoreFailed.Subscribe(
      [this] { ShowAlert(Services, "Program_NotStored_Header", "Program_NotStored_Body"); }));
  // Readings with another filter or from another detector can't be compared with those before: the foot starts again.
  auto const startAgain = [this] { DataModel.ClearNoiseLevel(); };
  m_Events.push_back(FilterSelection.SubscribePropertyChanged("CurrentFilterLevel", startAgain));
  for (char const* const name : {"S", "M"}) {
    m_Events.push_back(MeasurementModel.SubscribePropertyChanged(name, startAgain));
  }
  UpdateAutoAssignDetector();
}

QString SoftfootProgram::CanNotFinalizeText() const { return Services.Lexicon["Softfoot_FinishInShaft"]; }

void SoftfootProgram::ConfigureDevices() {
  DeviceSpecification const m{.Name = "M",
                              .DetectorTypes = DetectorDatabase::TypesFor(ForSoftfoot, {UnitType::M}),
                              .IncludeTest = Services.IsTestDevicesEnabled,
                              .Behaviour = CommonBehaviours::TurnOnLaser()};
  DeviceSpecification const s{.Name = "S",
                              .DetectorTypes = DetectorDatabase::TypesFor(ForSoftfoot, {UnitType::S}),
                              .IncludeTest = Services.IsTestDevicesEnabled,
                              .Behaviour = CommonBehaviours::TurnOnLaser()};
  Services.DeviceSuperSystem.StopMeasuring();
  Services.DeviceManager.Configure(DevicePriority::Persistent, {m, s});
  if (!DataModel.IsLocked()) Services.DeviceSuperSystem.StartMeasuring();
}

void SoftfootProgram::RestoreSessionState() {
  SessionState const* const stored = Services.Sessions.GetSessionState(ProgramName());
  auto const was = [stored](SoftfootSuperState state) { return stored && stored->State == static_cast<int>(state); };
  if (MeasComplete() || DataModel.IsLocked() || was(SoftfootSuperState::Result)) {
    return SendEvent(SoftfootFSMEvent::Result);
  }
  SendEvent(was(SoftfootSuperState::Measure) ? SoftfootFSMEvent::Measure : SoftfootFSMEvent::Prepare);
}

void SoftfootProgram::SetApplicationState(SoftfootSuperState state) {
  Log::Debug(MODULE, u"New State = {0}", EnumName(state));
  m_State = state;
  Services.Sessions.PushSessionState(ProgramName(), static_cast<int>(state));
  std::array<VM*, 3> const pages{&SoftfootPrepareVM, &SoftfootMeasurementVM, &SoftfootResultVM};
  ShowPage(*pages[static_cast<int>(state)], state, CurrentVariable);
  UpdateValueBoxes();
}

void SoftfootProgram::UpdateValueBoxes() {
  using enum SoftfootValueBoxVM::FootState;
  bool const isMeasure = m_State == SoftfootSuperState::Measure;
  bool const isRunning = DataModel.CurrentMode() == SoftfootMode::MeasurementOngoing;
  for (int i = 0; i < FootModel::Count; ++i) {
    SoftfootValueBoxVM& box = *ValueVMs.At(i);
    box.SetValue(isMeasure ? DataModel.FootResultsLive(i) : DataModel.FootResultsFinal(i));
    if (i + 1 == DataModel.CurrentFoot()) {
      box.SetState(isRunning ? Measuring : Blocked);
    } else if (DataModel.IsFootFinalized(i + 1)) {
      box.SetState(Done);
    } else {
      box.SetState(isMeasure && !DataModel.HasSelectedFoot() ? Selectable : Inactive);
    }
  }
}

void SoftfootProgram::OnLockedChanged() {
  ProgramBase::OnLockedChanged();
  for (WorkflowTask* const task : m_MeasuringTasks) task->SetIsEnabled(!DataModel.IsLocked());
  if (DataModel.IsLocked()) SendEvent(SoftfootFSMEvent::Result);
}

void SoftfootProgram::LoadPreviousProgram() {
  SetCurrentVM(nullptr);
  Services.Sessions.PopSessionState();
  Services.Sessions.StartProgram(DataModel.IsDetachedCardan() ? ProgramType::DetachedCardan
                                 : DataModel.IsTrain()        ? ProgramType::Train
                                                              : ProgramType::Shaft);
}

void SoftfootProgram::OnExiting() {
  FSM.Stop();
  SetCurrentVM(nullptr);
  m_Events.clear();
  DataModel.Shutdown();
}

}  // namespace Kavrel::Orvo::Shaft
