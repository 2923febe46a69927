#include "programs/shaft/ShaftProgram.h"

#include "devices/bus/catalogue/DetectorDatabase.h"
#include "gui/dialogs/Dialogs.h"
#include "persistence/session/SessionManager.h"
#include "programs/shaft/ShaftPartProvider.h"
#include "programs/shaft/measure/MeasurementPageVM.h"
#include "programs/shaft/prepare/PreparePageVM.h"
#include "programs/shaft/result/AdjustPageViewModel.h"
#include "programs/shaft/result/ResultPageVM.h"
#include "programs/shaft/scene/ShaftSceneFSM.h"
#include "reports/page/GenericReportPageVM.h"

namespace Kavrel::Orvo::Shaft {

static ShaftDataModel& Loaded(ShaftDataModel& model) {
  model.Load(GetSessionPart(model.Session(), model.Mode()));
  return model;
}

ShaftProgram::ShaftProgram(ApplicationServices const& services)
    : ProgramBase(services),
      DataModel(AppModeOf(services.Sessions.CurrentSession()->ProgramType()), services.Sessions, services.Settings,
                services.Config),
      MeasurementModel(services.DeviceManager, Loaded(DataModel), services.Frames),
      Scene(CreateShaftScene(DataModel, MeasurementModel, services.Frames)),
      DetectorVM(services.DeviceManager, services.Dialogs.Popups),
      FSM([this] { return DataModel.IsLocked(); }),
      m_Context{Services, *this, DataModel, MeasurementModel, *Scene, DetectorVM, FilterSelection},
      m_ResolutionLowered(services.Settings, services.Units, services.Dialogs.Popups) {
  CreatePages();
  DefineStepActions();
  DefinePrepareActions();
}

void ShaftProgram::OnPrepare() {
  SetupWorkflow();
  m_Events.push_back(AvailabilityChanged.Subscribe([this] {
    Q_EMIT MenuChanged();
    RefreshCommands();
  }));
  m_Events.push_back(DataModel.UpdateNeeded.Subscribe([this](UpdateFlags flags) { OnUpdateNeeded(flags); }));
  for (char const* const name : {"ShowGap", "GapAvailable"}) {
    m_Events.push_back(DataModel.SubscribePropertyChanged(name, [this] { AvailabilityChanged(); }));
  }
  m_Events.push_back(DataModel.SubscribePropertyChanged("SetupIsMirrored",
                                                        [this] { SendEvent(ShaftFSMEvent::SetupIsMirroredChanged); }));
  m_Events.push_back(
      Services.Frame.Root.RightSideVM().OnClose.Subscribe([this] { SendEvent(ShaftFSMEvent::CloseSidebarRight); }));

  UpdateAutoAssignDetector();
  // The adjustment guide clears its trial moves when it closes. After a power cut they are still stored, and would keep
  // feet from being locked.
  if (MeasurementModel.ShaftSimulationModel.AnySimulationValue()) DataModel.ClearAllSimulationValues();
  UpdateAvailability();
  m_ResolutionLowered.Start();
}

void ShaftProgram::SetupWorkflow() {
  AddStep(FSM, ShaftFSMEvent::Prepare, "Icon.Prepare", "Prepare");
  m_MeasureTask = &AddStep(FSM, ShaftFSMEvent::Measure, "Icon.Measure", "Measure");
  AddStep(FSM, ShaftFSMEvent::Result, "Icon.Result", "Result");
  m_AdjustTask = &AddStep(FSM, ShaftFSMEvent::Adjust, "Icon.Shim", "Adjust");
  AddStep(FSM, ShaftFSMEvent::Report, "ReportIcon", "Report");
}

void ShaftProgram::UpdateAvailability() {
  for (WorkflowTask* const task : {m_MeasureTask, m_AdjustTask}) task->SetIsEnabled(!DataModel.IsLocked());
  AvailabilityChanged();
}

void ShaftProgram::OnUpdateNeeded(UpdateFlags flags) {
  if (HasFlag(flags, UpdateFlags::MachineSetup)) SendEvent(ShaftFSMEvent::RefreshMachines);
  if (HasFlag(flags, UpdateFlags::CompleteResult | UpdateFlags::NewMeasurement)) AvailabilityChanged();
}

QString ShaftProgram::CanNotFinalizeText() const {
  bool const isLive = MeasurementModel.LiveHandler.IsPositionUncertain();
  return Services.Lexicon[isLive           ? "ShaftProgram_Popups_StillLive"
                          : MeasComplete() ? "ShaftProgram_Popups_StopSweep"
                                           : "ShaftProgram_Popups_MeasurementNotReady"];
}

bool ShaftProgram::AdjustmentGuideIsEnabled() const {
  int const tier = DataModel.DetectorTier();
  return AdjustmentGuideIsAvailable() && !DataModel.IsLocked() &&
         (tier == DetectorDatabase::OrvoGarTier || tier > DetectorDatabase::OrvoFexTier);
}

void ShaftProgram::SendToMeasure() {
  MeasurementModel.InstanceHandler.BeginWithUnits();
  SendEvent(ShaftFSMEvent::Measure);
}

void ShaftProgram::EnterDistance(QString const& key) {
  Scene->SetFocusedFieldKey(key);
  SendEvent(ShaftFSMEvent::EnterDistance);
}

// Leave the page first: it stores unfinished work, such as a live adjustment. A locked measurement accepts no changes.
void ShaftProgram::Lock(QString const& qr, SessionManager::Ended const& ended) {
  SendEvent(ShaftFSMEvent::SessionGotLocked);
  MeasurementModel.InstanceHandler.Inactivate();
  MeasurementModel.LiveHandler.Deactivate();
  DataModel.StorePoint({});  // nobody works on it any more, also in a copy
  ProgramBase::Lock(qr, ended);
}

void ShaftProgram::OnLockedChanged() {
  ProgramBase::OnLockedChanged();
  UpdateAvailability();
}

void ShaftProgram::OnExiting() {
  SendEvent(ShaftFSMEvent::Home);
  FSM.Stop();
  m_ResolutionLowered.Stop();
  m_SetupChangedInPrepare.Reset();
  m_Events.clear();
  SetCurrentVM(nullptr);
  DetectorVM.SetOffsetProvider(nullptr);
  MeasurementModel.Shutdown();
}

}  // namespace Kavrel::Orvo::Shaft
