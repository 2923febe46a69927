#include "programs/shaft/ShaftFSM.h"

namespace Kavrel::Orvo::Shaft {

ShaftFSM::ShaftFSM(std::function<bool()> const& isLocked) : PageStateMachine("ShaftFSM") {
  using State = ShaftFSMState;
  using On = ShaftFSMEvent;
  auto const isOpen = [isLocked] { return !isLocked(); };

  DefineHierarchy();
  In(State::Running).On(On::Prepare).GoTo(State::Prepare);
  In(State::Running).On(On::Measure).If(isOpen).GoTo(State::Measure);
  In(State::Running).On(On::Result).GoTo(State::Result);
  In(State::Running).On(On::Adjust).If(isOpen).GoTo(State::Adjust);
  In(State::Running).On(On::Report).GoTo(State::Report);
  In(State::Running).On(On::Home).GoTo(State::Exit);
  In(State::Running).On(On::StartSoftfoot).GoTo(State::SoftFoot);
  In(State::Running).On(On::AdjustmentGuide).GoTo(State::AdjustmentGuide);
  DefinePreparation();
  DefineLockFeet(isLocked);

  In(State::Measure).On(On::SessionGotLocked).GoTo(State::Result);
  In(State::Result).On(On::ResultAdjustV).GoTo(State::ResultV);
  In(State::Result).On(On::ResultAdjustH).GoTo(State::ResultH);
  In(State::Result).On(On::ResultAdjustVH).GoTo(State::ResultVH);
  In(State::Adjust).On(On::ResultAdjustV).GoTo(State::AdjustV);
  In(State::Adjust).On(On::ResultAdjustH).GoTo(State::AdjustH);
  In(State::Adjust).On(On::ResultAdjustVH).GoTo(State::AdjustVH);
  In(State::Adjust).On(On::ShimView).GoTo(State::ShimView);
  In(State::Adjust).On(On::SessionGotLocked).GoTo(State::Result);
  In(State::ShimView).On(On::Back).If(isOpen).GoTo(State::Adjust);
  In(State::ShimView).On(On::Back).GoTo(State::Result);

  In(State::Report).On(On::ReportMachineImage).GoTo(State::ReportMachineImage);
  In(State::Report).On(On::ReportSoftfootImage).GoTo(State::ReportSoftfootImage);
  In(State::Report).On(On::ReportResultImageV).GoTo(State::ReportResultImageV);
  In(State::Report).On(On::ReportResultImageH).GoTo(State::ReportResultImageH);
}

// ShimView, Mirror, Exit and SoftFoot are outside Running.
void ShaftFSM::DefineHierarchy() {
  using State = ShaftFSMState;
  In(State::Running)
      .Contains({State::Start, State::Prepare, State::Measure, State::Result, State::Adjust, State::Report,
                 State::LockFeet, State::MachineChoice, State::AdjustmentGuide});
  In(State::Prepare)
      .Contains({State::PrepareIdle, State::VeruMenu, State::ThermalCompCoupling, State::ThermalCompMachine,
                 State::DistanceInput});
  In(State::ThermalCompCoupling).Contains({State::ThermalCompCouplingV, State::ThermalCompCouplingH});
  In(State::ThermalCompMachine).Contains({State::ThermalCompMachineV, State::ThermalCompMachineH});
  In(State::DistanceInput).Contains({State::DistanceInputField});
  In(State::Result).Contains({State::ResultVH, State::ResultV, State::ResultH});
  In(State::Adjust).Contains({State::AdjustVH, State::AdjustV, State::AdjustH});
  In(State::Report)
      .Contains({State::ReportIdle, State::ReportMachineImage, State::ReportSoftfootImage, State::ReportResultImageV,
                 State::ReportResultImageH});
}

void ShaftFSM::DefinePreparation() {
  using State = ShaftFSMState;
  using On = ShaftFSMEvent;
  // Mirroring leaves the step and enters it again, which rebuilds the scene.
  In(State::Prepare).On(On::SetupIsMirroredChanged).GoTo(State::Mirror);
  In(State::Mirror).OnEntry([this] { Fire(On::Done); }).On(On::Done).GoTo(State::Prepare);

  In(State::PrepareIdle).On(On::VeruMenuButton).GoTo(State::VeruMenu);
  In(State::PrepareIdle).On(On::EnterDistance).GoTo(State::DistanceInput);
  In(State::DistanceInput).On(On::CloseSidebarRight).GoTo(State::PrepareIdle);
  In(State::DistanceInputField).On(On::EnterDistance).GoTo(State::DistanceInputField);

  In(State::VeruMenu).On(On::CloseVeruMenus).GoTo(State::PrepareIdle);
  In(State::VeruMenu).On(On::CloseSidebarLeft).GoTo(State::PrepareIdle);
  In(State::VeruMenu).On(On::ThermalCompCoupling).GoTo(State::ThermalCompCoupling);
  In(State::VeruMenu).On(On::ThermalCompMachine).GoTo(State::ThermalCompMachine);
  In(State::VeruMenu).On(On::MachineChoice).GoTo(State::MachineChoice);
  In(State::MachineChoice).On(On::Back).GoTo(State::Prepare);

  In(State::ThermalCompCoupling).On(On::Back).GoTo(State::PrepareIdle);
  In(State::ThermalCompMachine).On(On::Back).GoTo(State::PrepareIdle);
  In(State::ThermalCompCouplingV).On(On::ThermalModeH).GoTo(State::ThermalCompCouplingH);
  In(State::ThermalCompCouplingH).On(On::ThermalModeV).GoTo(State::ThermalCompCouplingV);
  In(State::ThermalCompMachineV).On(On::ThermalModeH).GoTo(State::ThermalCompMachineH);
  In(State::ThermalCompMachineH).On(On::ThermalModeV).GoTo(State::ThermalCompMachineV);
}

// Back returns to the step that opened the page.
void ShaftFSM::DefineLockFeet(std::function<bool()> const& isLocked) {
  using State = ShaftFSMState;
  using On = ShaftFSMEvent;
  In(State::LockFeet)
      .On(On::Back)
      .If([this, isLocked] { return m_LockFeetOrigin == State::Adjust && isLocked(); })
      .GoTo(State::Result);
  for (State const origin : {State::Prepare, State::Result, State::Adjust}) {
    In(origin == State::Prepare ? State::VeruMenu : origin).On(On::LockFeet).GoTo(State::LockFeet).Do([this, origin] {
      m_LockFeetOrigin = origin;
    });
    In(State::LockFeet).On(On::Back).If([this, origin] { return m_LockFeetOrigin == origin; }).GoTo(origin);
  }
  In(State::LockFeet).OnExit([this] { m_LockFeetOrigin.reset(); });
}

}  // namespace Kavrel::Orvo::Shaft
