#pragma once

#include "programs/framework/PageStateMachine.h"

namespace Kavrel::Orvo::Straightness {

enum class StraightnessFSMState { Running, Starting, Stopped, Prepare, Connect, Measure, Result, Report };
// The event Distance leads to the state Prepare, and the event Prepare to the state Connect.
enum class StraightnessFSMEvent { Started, Distance, Prepare, Measure, Result, Report, Lock, Stop };

// Which page is shown.
class StraightnessFSM : public PageStateMachine<StraightnessFSMState, StraightnessFSMEvent> {
 public:
  StraightnessFSM();
  // A measurement continues where the user left it.
  void StartFSM(bool isLocked, bool hasData);
};

}  // namespace Kavrel::Orvo::Straightness
