#pragma once

#include "programs/framework/PageStateMachine.h"

namespace Kavrel::Orvo::Pulvo {

enum class PulvoFSMState {
  Running,
  Start,
  Prepare,
  PrepareIdle,
  VeruMenu,  // a "+" menu is open
  VeruMenuS,
  VeruMenuM,
  SceneConfig,  // the machines change sides
  DistanceInput,
  DistanceInputField,
  Measure,
  Measure3D,
  MeasureGrid,
  Report,
  Exit
};

enum class PulvoFSMEvent {
  Prepare,
  MVeruMenu,
  SVeruMenu,
  Measure,
  View3D,
  ViewGrid,
  Report,
  CloseSidebarRight,
  CloseSidebarLeft,
  EnterDistance,
  ClosePopups,
  SidebarContent,
  Done,
  Tolerances,
  Home,
  CloseVeruMenu,
  SceneConfig,
  SceneConfigDone
};

// Which page is shown. The program adds the actions, and the two transitions that open a menu.
class PulvoFSM : public PageStateMachine<PulvoFSMState, PulvoFSMEvent> {
 public:
  PulvoFSM() : PageStateMachine("PulvoFSM") {
    using State = PulvoFSMState;
    using On = PulvoFSMEvent;
    In(State::Running).Contains({State::Start, State::Prepare, State::Measure, State::Report});
    In(State::Prepare).Contains({State::PrepareIdle, State::SceneConfig, State::DistanceInput, State::VeruMenu});
    In(State::DistanceInput).Contains({State::DistanceInputField});
    In(State::Measure).Contains({State::Measure3D, State::MeasureGrid});

    In(State::Start).OnEntry([this] { Fire(On::Prepare); });
    In(State::Running).On(On::Prepare).GoTo(State::Prepare);
    In(State::Running).On(On::Measure).GoTo(State::Measure);
    In(State::Running).On(On::Report).GoTo(State::Report);
    In(State::Running).On(On::Home).GoTo(State::Exit);

    In(State::PrepareIdle).On(On::EnterDistance).GoTo(State::DistanceInput);
    In(State::DistanceInputField).On(On::EnterDistance).GoTo(State::DistanceInputField);
    In(State::DistanceInput).On(On::CloseSidebarRight).GoTo(State::PrepareIdle);
    In(State::PrepareIdle).On(On::SceneConfig).GoTo(State::SceneConfig);
    In(State::SceneConfig).On(On::SceneConfigDone).GoTo(State::PrepareIdle);
    In(State::VeruMenu).On(On::CloseVeruMenu).GoTo(State::PrepareIdle);

    In(State::Measure3D).On(On::ViewGrid).GoTo(State::MeasureGrid);
    In(State::MeasureGrid).On(On::View3D).GoTo(State::Measure3D);
  }
};

}  // namespace Kavrel::Orvo::Pulvo
