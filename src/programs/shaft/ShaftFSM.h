#pragma once

#include <optional>

#include "programs/framework/PageStateMachine.h"
#include "programs/shaft/model/ShaftFSMEvent.h"
#include "programs/shaft/model/ShaftFSMState.h"

namespace Kavrel::Orvo::Shaft {

// The states and transitions of the shaft program. ShaftProgramStates.cpp adds the entry and exit actions.
class ShaftFSM : public PageStateMachine<ShaftFSMState, ShaftFSMEvent, int> {
 public:
  // A locked measurement is neither measured nor adjusted.
  explicit ShaftFSM(std::function<bool()> const& isLocked);

 private:
  void DefineHierarchy();
  void DefinePreparation();
  void DefineLockFeet(std::function<bool()> const& isLocked);

  std::optional<ShaftFSMState> m_LockFeetOrigin;
};

}  // namespace Kavrel::Orvo::Shaft
