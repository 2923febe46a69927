#pragma once

#include "programs/framework/PageStateMachine.h"

namespace Kavrel::Orvo::Tremora {

enum class TremoraFSMState { Running, Start, Prepare, Measure, Report, Exit };
enum class TremoraFSMEvent { Prepare, ClosePopups, SidebarContent, Done, Home, Measure, Report };

// Which page is shown.
class TremoraFSM : public PageStateMachine<TremoraFSMState, TremoraFSMEvent> {
 public:
  TremoraFSM() : PageStateMachine("TremoraFSM") {
    using State = TremoraFSMState;
    using On = TremoraFSMEvent;
    In(State::Running).Contains({State::Start, State::Prepare, State::Measure, State::Report});
    In(State::Start).OnEntry([this] { Fire(On::Prepare); });
    In(State::Running).On(On::Prepare).GoTo(State::Prepare);
    In(State::Running).On(On::Measure).GoTo(State::Measure);
    In(State::Running).On(On::Report).GoTo(State::Report);
    In(State::Running).On(On::Home).GoTo(State::Exit);
  }
};

}  // namespace Kavrel::Orvo::Tremora
