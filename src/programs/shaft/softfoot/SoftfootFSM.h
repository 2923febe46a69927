#pragma once

#include "platform/FrameLoop.h"
#include "programs/framework/PageStateMachine.h"

namespace Kavrel::Orvo::Shaft {

// The pages. The numbers are stored as the session state.
enum class SoftfootSuperState { Prepare, Measure, Result };
enum class SoftfootFSMState { Running, Start, Prepare, Measure, StartMeasure, MeasureFoot, AutoForward, Result, Exit };
enum class SoftfootFSMEvent { Prepare, Measure, Result, BackToSelect, GoToFoot, Exit, MeasureDone };

// The states and transitions of the soft foot program, which adds the actions.
class SoftfootFSM : public PageStateMachine<SoftfootFSMState, SoftfootFSMEvent> {
 public:
  static constexpr char const* MODULE = "SoftfootFSM";
  // Seconds from the last foot to the result page.
  static constexpr double AutoForwardDelay = 2;

  // A finished measurement only shows its result.
  SoftfootFSM(FrameLoop& frames, std::function<bool()> const& isLocked);
  ~SoftfootFSM() { m_Frames.Cancel(m_AutoForward); }

  void SendEvent(SoftfootFSMEvent event);

 private:
  FrameLoop& m_Frames;
  FrameLoop::Ticket m_AutoForward = 0;
};

}  // namespace Kavrel::Orvo::Shaft
