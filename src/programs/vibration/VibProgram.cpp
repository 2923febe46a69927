#include "programs/vibration/VibProgram.h"

#include "devices/bus/catalogue/DetectorDatabase.h"
#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/services/devices/DeviceManager.h"
#include "programs/vibration/VibReportViewModel.h"
#include "reports/page/GenericReportPageVM.h"

namespace Kavrel::Orvo::Vib {

VibProgram::VibProgram(ApplicationServices const& services)
    : ProgramBase(services),
      MeasurementModel(Services),
      DataModel(services.Sessions, MeasurementModel),
      MeasureVM(Services, DataModel, MeasurementModel, [this] { FSM.Fire(VibFSMEvent::Report); }),
      ReportVM(services.Reports.Build(*this, ProgramType::Vib, [this](ReportContext const& context) {
        return std::make_unique<VibReportViewModel>(context, DataModel);
      })) {}

VibProgram::~VibProgram() = default;

QString VibProgram::CanNotFinalizeText() const { return Services.Lexicon["ValuesProgram_Popups_TakeValues"]; }

void VibProgram::OnPrepare() {
  auto types = DetectorDatabase::TypesFor(ForVibration);
  types.push_back(DetectorTypes::VibrometerUnit);  // the simulated one
  Services.DeviceManager.Configure(
      DevicePriority::Persistent,
      {{.Name = {}, .DetectorTypes = std::move(types), .IncludeTest = Services.IsTestDevicesEnabled}});
  MeasurementModel.Activate();
  UpdateAutoAssignDetector();
  AddStep(FSM, VibFSMEvent::Measure, "Icon.Vibrometer.Measure", "Measure");
  AddStep(FSM, VibFSMEvent::Report, "ReportIcon", "Report");
  m_StateEntered = FSM.Entered.Subscribe([this](VibFSMState state) { SetState(state); });
}

void VibProgram::SetState(VibFSMState state) {
  if (state == VibFSMState::Measure) ShowPage(MeasureVM, VibFSMEvent::Measure, "VIB_MEASURE");
  if (state == VibFSMState::Report) ShowPage(*ReportVM, VibFSMEvent::Report, "VIB_REPORT");
}

void VibProgram::OnExiting() {
  FSM.Fire(VibFSMEvent::Home);
  m_StateEntered.Reset();
  MeasurementModel.Deactivate();
}

}  // namespace Kavrel::Orvo::Vib
