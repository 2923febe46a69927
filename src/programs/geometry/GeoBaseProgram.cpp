#include "programs/geometry/GeoBaseProgram.h"

#include "configuration/FeatureService.h"
#include "devices/bus/catalogue/DetectorDatabase.h"
#include "devices/services/devices/DeviceManager.h"
#include "gui/framework/Frame.h"
#include "persistence/session/SessionManager.h"
#include "programs/geometry/report/GeoBaseReportViewModel.h"
#include "programs/geometry/report/GeoTemplateManager.h"
#include "reports/page/GenericReportPageVM.h"

namespace Kavrel::Orvo::GeoBase {

GeoBaseProgram::GeoBaseProgram(ApplicationServices const& services)
    : ProgramBase(services),
      DataModel(services.Sessions.CurrentSession()->ProgramType() == ProgramType::BasicFlatness
                    ? GeoAppMode::BasicFlatness
                    : GeoAppMode::Twist,
                services.Sessions),
      MeasurementModel(DataModel, services.DeviceManager),
      SceneFSM(Services, DataModel, MeasurementModel, Fsm),
      m_Context{Services, DataModel, MeasurementModel, Fsm, SceneFSM.Scene, FilterSelection},
      m_ReportVM(services.Reports.Build(
          *this, DataModel.IsTwist() ? ProgramType::Twist : ProgramType::BasicFlatness,
          [this](ReportContext const& context) {
            return std::make_unique<GeoBaseReportViewModel>(context, DataModel, MeasurementModel.ReferenceModel);
          },
          std::make_unique<GeoTemplateManager>(services.Reports.Context.TemplateFolder, DataModel))) {}

GeoBaseProgram::~GeoBaseProgram() = default;

QString GeoBaseProgram::CanNotFinalizeText() const {
  return Services.Lexicon[MeasurementModel.AllPointsMeasured() ? "PreparePage_Message_MissingDistances"
                                                               : "GeoBaseProgram_Popups_MeasurementNotReady"];
}

void GeoBaseProgram::OnPrepare() {
  ConfigureDeviceSlots();
  MeasurementModel.Activate();
  UpdateAutoAssignDetector();

  AddStep(Fsm, GeoBaseFSMEvent::Prepare, "Icon.Prepare", "Prepare");
  AddStep(Fsm, GeoBaseFSMEvent::Measure, "Icon.Measure", "Measure");
  AddStep(Fsm, GeoBaseFSMEvent::Result, "Icon.Geo.Result", "Result");
  AddStep(Fsm, GeoBaseFSMEvent::Report, "ReportIcon", "Report");

  LayoutRootViewModel& root = Services.Frame.Root;
  for (auto const state : {GeoBaseFSMState::Result, GeoBaseFSMState::Report})
    Fsm.In(state).OnEntry([this] { MeasurementModel.CalculateResult(); });
  m_Events.push_back(Fsm.Entered.Subscribe([this](GeoBaseFSMState state) { OnStateEntered(state); }));
  m_Events.push_back(root.RightSideVM().OnClose.Subscribe([this] { Fsm.Fire(GeoBaseFSMEvent::CloseSidebarRight); }));
}

void GeoBaseProgram::ConfigureDeviceSlots() {
  using enum UnitType;
  bool const test = Services.IsTestDevicesEnabled;
  auto const types = [this](DeviceUse use, std::vector<UnitType> const& kinds) {
    return DetectorDatabase::TypesFor(use, kinds, &Services.Features);
  };
  std::vector<DeviceSpecification> specifications;
  if (DataModel.IsTwist()) {
    specifications = {{"M", types(ForTwist, {M}), test, CommonBehaviours::TurnOnLaser()},
                      {"S", types(ForTwist, {S}), test, CommonBehaviours::TurnOnLaser()}};
  } else {
    specifications = {{"M", types(ForFlatness, {M, D}), test, CommonBehaviours::TurnOffLaser()}};
  }
  Services.DeviceManager.Configure(DevicePriority::Persistent, std::move(specifications));
}

void GeoBaseProgram::OnStateEntered(GeoBaseFSMState state) {
  using Step = GeoBaseFSMEvent;
  bool const isTwist = DataModel.IsTwist();
  switch (state) {
    case GeoBaseFSMState::Prepare:
      return ShowPage(PrepareVM, Step::Prepare, isTwist ? "TWIST_PREPARE" : "BASICFLAT_PREPARE");
    case GeoBaseFSMState::Measure:
      return ShowPage(MeasurementVM, Step::Measure, isTwist ? "TWIST_MEASURE" : "BASICFLAT_MEASURE");
    case GeoBaseFSMState::Result:
      return ShowPage(ResultVM, Step::Result, isTwist ? "TWIST_RESULT" : "BASICFLAT_RESULT");
    case GeoBaseFSMState::Report:
      return ShowPage(*m_ReportVM, Step::Report, isTwist ? "TWIST_REPORT" : "BASICFLAT_REPORT");
    default:
      break;
  }
}

void GeoBaseProgram::OnExiting() {
  Fsm.Fire(GeoBaseFSMEvent::Home);
  MeasurementModel.Deactivate();
  m_Events.clear();
}

}  // namespace Kavrel::Orvo::GeoBase
