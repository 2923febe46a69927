#include "programs/straightness/StraightnessFSM.h"

namespace Kavrel::Orvo::Straightness {

StraightnessFSM::StraightnessFSM() : PageStateMachine("StraightnessFSM") {
  using State = StraightnessFSMState;
  using On = StraightnessFSMEvent;
  In(State::Running)
      .Contains({State::Starting, State::Stopped, State::Prepare, State::Connect, State::Measure, State::Result,
                 State::Report});
  In(State::Running).On(On::Distance).GoTo(State::Prepare);
  In(State::Running).On(On::Prepare).GoTo(State::Connect);
  In(State::Running).On(On::Measure).GoTo(State::Measure);
  In(State::Running).On(On::Result).GoTo(State::Result);
  In(State::Running).On(On::Report).GoTo(State::Report);
  In(State::Running).On(On::Stop).GoTo(State::Stopped);
  for (State const state : {State::Prepare, State::Connect, State::Measure}) In(state).On(On::Lock).GoTo(State::Result);
}

void StraightnessFSM::StartFSM(bool isLocked, bool hasData) {
  using State = StraightnessFSMState;
  In(State::Starting)
      .On(StraightnessFSMEvent::Started)
      .GoTo(isLocked  ? State::Result
            : hasData ? State::Measure
                      : State::Prepare);
  Start(State::Running);
  Fire(StraightnessFSMEvent::Started);
}

}  // namespace Kavrel::Orvo::Straightness
