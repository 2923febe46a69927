#pragma once

#include "programs/framework/PageStateMachine.h"

namespace Kavrel::Orvo::Vib {

enum class VibFSMState { Running, Start, Measure, Report, Exit };
enum class VibFSMEvent { Home, Measure, Report, ClosePopups };

// Which page is shown.
class VibFSM : public PageStateMachine<VibFSMState, VibFSMEvent> {
 public:
  VibFSM() : PageStateMachine("VibFSM") {
    using State = VibFSMState;
    using On = VibFSMEvent;
    In(State::Running).Contains({State::Start, State::Measure, State::Report});
    In(State::Start).OnEntry([this] { Fire(On::Measure); });
    In(State::Running).On(On::Measure).GoTo(State::Measure);
    In(State::Running).On(On::Report).GoTo(State::Report);
    In(State::Running).On(On::Home).GoTo(State::Exit);
  }
};

}  // namespace Kavrel::Orvo::Vib
