#pragma once

#include "programs/framework/PageStateMachine.h"

namespace Kavrel::Orvo::GeoBase {

enum class GeoBaseFSMState { Running, Prepare, PrepareIdle, DistanceInput, Measure, Result, Report, Exit };
enum class GeoBaseFSMEvent { Prepare, Measure, Result, Report, CloseSidebarRight, Home, EnterDistance };

// Which page is shown. EnterDistance carries the key of the field.
class GeoBaseFSM : public PageStateMachine<GeoBaseFSMState, GeoBaseFSMEvent, QString> {
 public:
  GeoBaseFSM() : PageStateMachine("GeoBaseFSM") {
    using State = GeoBaseFSMState;
    using On = GeoBaseFSMEvent;
    In(State::Running).Contains({State::Prepare, State::Measure, State::Result, State::Report});
    In(State::Prepare).Contains({State::PrepareIdle, State::DistanceInput});

    In(State::Running).On(On::Prepare).GoTo(State::Prepare);
    In(State::Running).On(On::Measure).GoTo(State::Measure);
    In(State::Running).On(On::Result).GoTo(State::Result);
    In(State::Running).On(On::Report).GoTo(State::Report);
    In(State::Running).On(On::Home).GoTo(State::Exit);
    In(State::Prepare).On(On::EnterDistance).GoTo(State::DistanceInput);
    In(State::DistanceInput).On(On::CloseSidebarRight).GoTo(State::PrepareIdle);
  }
};

}  // namespace Kavrel::Orvo::GeoBase
