// Makes the pages of the shaft program and shows the one of each step.
#include "gui/dialogs/Dialogs.h"
#include "persistence/session/SessionManager.h"
#include "programs/framework/UnfinishedPageVM.h"
#include "programs/shaft/ShaftBookmarks.h"
#include "programs/shaft/ShaftProgram.h"
#include "programs/shaft/measure/MeasurementPageVM.h"
#include "programs/shaft/prepare/LockFeetViewVM.h"
#include "programs/shaft/prepare/MachineChoiceViewVM.h"
#include "programs/shaft/prepare/PreparePageVM.h"
#include "programs/shaft/prepare/ShaftThermalCompVM.h"
#include "programs/shaft/scene/ShaftSceneFSM.h"

namespace Kavrel::Orvo::Shaft {

static std::unique_ptr<UnfinishedPageVM> Unfinished(ShaftProgram& program, ShaftFSMEvent back) {
  return std::make_unique<UnfinishedPageVM>(program, "Program_Result_Unfinished",
                                            [&program, back] { program.SendEvent(back); });
}

void ShaftProgram::CreatePages() {
  m_PrepareVM = std::make_unique<PreparePageVM>(m_Context);

  m_MeasurementVM = std::make_unique<MeasurementPageVM>(m_Context);

  m_ResultVM = Unfinished(*this, ShaftFSMEvent::Measure);
  m_AdjustViewModel = Unfinished(*this, ShaftFSMEvent::Measure);

  m_ReportVM = Unfinished(*this, ShaftFSMEvent::Measure);
}

// Here the types of the pages are complete.
ShaftProgram::~ShaftProgram() = default;

void ShaftProgram::SetApplicationState(ShaftSuperState state) {
  Log::Debug(MODULE, u"New State = {0}", EnumName(state));
  m_PreviousState = std::exchange(m_State, state);
  Services.Sessions.PushSessionState(ProgramName(), static_cast<int>(state));
  SetCurrentVM(&PageOf(state));
  UpdateHelpContext(state);
  if (state <= ShaftSuperState::Report) WorkflowModel.SetActiveTask(EnumName(state));
}

// CurrentVM is still the page before.
VM& ShaftProgram::PageOf(ShaftSuperState state) {
  switch (state) {
    case ShaftSuperState::Prepare:
      return *m_PrepareVM;
    case ShaftSuperState::ThermalCompCoupling:
      return Temporary(std::make_unique<ShaftThermalCompVM>(m_Context));
    case ShaftSuperState::ThermalCompMachine:
      return Temporary(std::make_unique<ShaftThermalCompMachineVM>(m_Context));
    case ShaftSuperState::MachineChoice:
      return Temporary(std::make_unique<MachineChoiceViewVM>(m_Context));
    case ShaftSuperState::LockFeet:
      return Temporary(std::make_unique<LockFeetViewVM>(m_Context, m_PreviousState));
    case ShaftSuperState::Measure:
      return *m_MeasurementVM;
    case ShaftSuperState::Result:
      return *m_ResultVM;
    case ShaftSuperState::Adjust:
      return *m_AdjustViewModel;
    case ShaftSuperState::ShimView:
      return Temporary(Unfinished(*this, ShaftFSMEvent::Back));
    case ShaftSuperState::AdjustmentGuide:
      return Temporary(Unfinished(*this, ShaftFSMEvent::Result));
    case ShaftSuperState::Report:
      return *m_ReportVM;
    case ShaftSuperState::Softfoot:
      break;
  }
  throw std::invalid_argument("Soft foot is a program of its own");
}

VM& ShaftProgram::Temporary(std::unique_ptr<VM> page) {
  m_TemporaryPage.reset(page.release());
  return *m_TemporaryPage;
}

void ShaftProgram::UpdateHelpContext(ShaftSuperState state) {
  auto const& measurement = DataModel.CurrentMeasurement();
  MeasurementMethod const method = measurement ? measurement->Method() : MeasurementMethod::Swaylo;
  QString const bookmark = ShaftBookmark(state, DataModel.Mode(), method, DataModel.ResultViewType());
  if (bookmark.isEmpty()) return Log::Error(MODULE, u"MANUAL LINKING NOT IMPLEMENTED FOR STATE: {0}", EnumName(state));
  CurrentVariable = bookmark;
}

void ShaftProgram::OpenAdjustCoupling() {
  Services.Frame.Root.SetTitleAreaIsVisible(false);
  m_AdjustCouplingActive = true;
  OnAdjustCouplingClosed();
}

void ShaftProgram::OnAdjustCouplingClosed() {
  Services.Frame.Root.SetTitleAreaIsVisible(true);
  m_AdjustCouplingActive = false;
  SendEvent(ShaftFSMEvent::ResultAdjustH);
  OnAdjustCouplingClose();
}

}  // namespace Kavrel::Orvo::Shaft
