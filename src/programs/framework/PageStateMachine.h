#pragma once

#include "foundation/Log.h"
#include "platform/EnumName.h"
#include "platform/StateMachine.h"

namespace Kavrel::Orvo {

// The flow through a program's pages. Each state and each declined event is logged under the name of the machine.
template <class State, class Trigger, class... Arguments>
class PageStateMachine : public StateMachine<State, Trigger, Arguments...> {
 public:
  explicit PageStateMachine(char const* name)
      : m_Entered(this->Entered.Subscribe([name](State state) { Log::Debug(name, u"Entered {0}", EnumName(state)); })),
        m_Failed(this->Failed.Subscribe([name](auto const& error) { Log::Exception(name, error); })) {
    m_Declined = this->Declined.Subscribe([name](State state, Trigger event, auto const&) {
      Log::Debug(name, u"Declined: {0} in {1}", EnumName(event), EnumName(state));
    });
  }

 protected:
  Subscription m_Declined;  // a subclass can replace it to log more

 private:
  Subscription m_Entered, m_Failed;
};

}  // namespace Kavrel::Orvo
