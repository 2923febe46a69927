#include "programs/shaft/softfoot/SoftfootFSM.h"

namespace Kavrel::Orvo::Shaft {

SoftfootFSM::SoftfootFSM(FrameLoop& frames, std::function<bool()> const& isLocked)
    : PageStateMachine(MODULE), m_Frames(frames) {
  using State = SoftfootFSMState;
  using On = SoftfootFSMEvent;
  auto const isOpen = [isLocked] { return !isLocked(); };

  In(State::Running).Contains({State::Start, State::Prepare, State::Measure, State::Result});
  In(State::Measure).Contains({State::StartMeasure, State::MeasureFoot, State::AutoForward});

  In(State::Running).On(On::Exit).GoTo(State::Exit);
  for (State const from : {State::Start, State::Measure, State::Result}) {
    In(from).On(On::Prepare).If(isOpen).GoTo(State::Prepare);
  }
  for (State const from : {State::Start, State::Prepare, State::Result, State::AutoForward}) {
    In(from).On(On::Measure).If(isOpen).GoTo(State::Measure);
  }
  for (State const from : {State::Start, State::Prepare, State::Measure}) In(from).On(On::Result).GoTo(State::Result);

  for (State const from : {State::StartMeasure, State::AutoForward}) In(from).On(On::GoToFoot).GoTo(State::MeasureFoot);
  In(State::MeasureFoot).On(On::BackToSelect).GoTo(State::StartMeasure);
  In(State::Measure).On(On::MeasureDone).GoTo(State::AutoForward);
  In(State::AutoForward)
      .OnEntry([this] { m_AutoForward = m_Frames.Queue([this] { SendEvent(On::Result); }, AutoForwardDelay); })
      .OnExit([this] { m_Frames.Cancel(m_AutoForward); });
}

void SoftfootFSM::SendEvent(SoftfootFSMEvent event) {
  Log::Debug(MODULE, u"SendEvent({0})", EnumName(event));
  Fire(event);
}

}  // namespace Kavrel::Orvo::Shaft
