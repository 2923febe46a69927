#pragma once

#include "foundation/Log.h"
#include "platform/EnumName.h"
#include "platform/StateMachine.h"

namespace Kavrel::Orvo {

// The flow through a program's pages. Each state is logged under the name of the machine.
template <class State, class Trigger, class... Arguments>
class PageStateMachine : public StateMachine<State, Trigger, Arguments...> {
 public:
  explicit PageStateMachine(char const* name)
      : m_Entered(this->Entered.Subscribe([name](State state) { Log::Debug(name, u"Entered {0}", EnumName(state)); })),
        m_Failed(this->Failed.Subscribe([name](auto const& error) { Log::Exception(name, error); })) {}

 private:
  Subscription m_Entered, m_Failed;
};

}  // namespace Kavrel::Orvo
