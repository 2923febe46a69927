#pragma once

#include <deque>
#include <exception>
#include <functional>
#include <map>
#include <stdexcept>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

#include "platform/Event.h"

namespace Kavrel::Orvo {

// Hierarchical state machine over an enumeration of states and one of events. An event may carry one argument, of
// one of the listed types. Every program, protocol and update flow is defined on it:
//
//   StateMachine<State, Trigger, int> machine;
//   machine.In(State::Running).Contains({State::Idle, State::Page});  // the first one is the initial sub-state
//   machine.In(State::Running).On(Trigger::Home).GoTo(State::Idle);
//   machine.In(State::Idle).On(Trigger::Open).If([this] { return IsReady(); }).GoTo(State::Page);
//   machine.In(State::Idle).On(Trigger::Open).Do([this] { Beep(); });  // no target: no state is left or entered
//   machine.In(State::Page).OnEntry([this](int page) { Show(page); }).OnExit([this] { Hide(); });
//   machine.Start(State::Idle);
//   machine.Fire(Trigger::Open, 7);
//
// For an event, the machine takes the first transition whose guard returns true. The transitions of the innermost state
// come first, in the order of their definition, then those of the enclosing states. Guards run before all actions.
// A state stays active if it encloses the target, and encloses or is the state on which the transition is defined. All
// other active states are left, the innermost one first. Then the transition's actions run. Then the states down to the
// target are entered, then the target's initial sub-states. So when a transition of a super-state leads to the active
// sub-state, that one is left and entered again.
// Guards and actions have no parameter, or one: the event's argument by its type, or the whole Argument.
// The machine belongs to one thread. Fire handles the event before it returns. An event fired by a guard or an action
// waits until the running transition is complete, and one fired before Start waits for Start.
template <class State, class Trigger, class... Arguments>
class StateMachine {
  struct Node;
  struct Transition;

 public:
  using Argument = std::variant<std::monostate, Arguments...>;
  class TransitionDefinition;

  // What In() returns: defines one state. Several definitions of a state add up.
  class StateDefinition {
   public:
    // Makes the state a super-state. The first sub-state is the initial one.
    StateDefinition& Contains(std::initializer_list<State> states) {
      for (State const state : states) m_Machine.Nest(m_Node, m_Machine.NodeOf(state));
      return *this;
    }
    // When the super-state itself is the target, the sub-state that was active last is entered.
    StateDefinition& WithHistory() {
      m_Node.HasHistory = true;
      return *this;
    }
    template <class F>
    StateDefinition& OnEntry(F action) {
      m_Node.Entry.push_back(Adapt<void>(std::move(action)));
      return *this;
    }
    template <class F>
    StateDefinition& OnExit(F action) {
      m_Node.Exit.push_back(Adapt<void>(std::move(action)));
      return *this;
    }
    TransitionDefinition On(Trigger event) {
      return TransitionDefinition(m_Machine, m_Node.Transitions.emplace_back(event));
    }

   private:
    friend StateMachine;
    StateDefinition(StateMachine& machine, Node& node) : m_Machine(machine), m_Node(node) {}

    StateMachine& m_Machine;
    Node& m_Node;
  };

  // What On() returns: one transition of the state.
  class TransitionDefinition {
   public:
    template <class F>
    TransitionDefinition& If(F guard) {
      m_Transition.Guard = Adapt<bool>(std::move(guard));
      return *this;
    }
    TransitionDefinition& GoTo(State target) {
      m_Transition.Target = &m_Machine.NodeOf(target);
      return *this;
    }
    template <class F>
    TransitionDefinition& Do(F action) {
      m_Transition.Actions.push_back(Adapt<void>(std::move(action)));
      return *this;
    }

   private:
    friend StateDefinition;
    TransitionDefinition(StateMachine& machine, Transition& transition)
        : m_Machine(machine), m_Transition(transition) {}

    StateMachine& m_Machine;
    Transition& m_Transition;
  };

  StateMachine() = default;
  StateMachine(StateMachine const&) = delete;
  StateMachine& operator=(StateMachine const&) = delete;

  StateDefinition In(State state) { return StateDefinition(*this, NodeOf(state)); }

  // Enters the enclosing states, this state and its initial sub-states; then handles the waiting events.
  void Start(State initial) {
    if (m_Current || m_IsStopped) throw std::logic_error("The state machine was started before.");
    m_Current = &NodeOf(initial);
    {
      Busy const busy(m_IsBusy);
      m_Current = &Enter(nullptr, *m_Current, {});
    }
    HandleWaiting();
  }

  // Runs no exit actions. A running transition is completed; no further event is handled.
  void Stop() {
    m_IsStopped = true;
    m_Waiting.clear();
  }

  void Fire(Trigger event, Argument argument = {}) {
    if (m_IsStopped) return;
    m_Waiting.push_back({event, std::move(argument)});
    HandleWaiting();
  }
  // Handled before all waiting events.
  void FireWithPriority(Trigger event, Argument argument = {}) {
    if (m_IsStopped) return;
    m_Waiting.push_front({event, std::move(argument)});
    HandleWaiting();
  }

  // The innermost state. It changes when a transition is complete, so exit and entry actions still see the old one.
  // Before Start: the value 0.
  State Current() const { return m_Current ? m_Current->Id : State{}; }

  // Each state that is entered or left, after its own actions.
  Event<State> Entered;
  Event<State> Left;
  // After each accepted event: the innermost state before and after.
  Event<State, State> Completed;
  // No transition accepts the event in the current state.
  Event<State, Trigger, Argument const&> Declined;
  // A guard, an action or an observer has thrown an exception. Such a guard counts as false; after such an action the
  // transition continues.
  Event<std::exception_ptr> Failed;

 private:
  template <class Result>
  using Callback = std::function<Result(Argument const&)>;

  struct Transition {
    explicit Transition(Trigger event) : On(event) {}
    Trigger On;
    Callback<bool> Guard;
    Node* Target = nullptr;
    std::vector<Callback<void>> Actions;
  };
  struct Node {
    explicit Node(State state) : Id(state) {}
    State Id;
    Node* Parent = nullptr;
    Node* Initial = nullptr;
    Node* Last = nullptr;  // the sub-state that was left last
    bool HasHistory = false;
    std::vector<Callback<void>> Entry, Exit;
    std::deque<Transition> Transitions;  // a definition refers to its item
  };
  struct Fired {
    Trigger Id;
    Argument With;
  };
  struct Busy {
    explicit Busy(bool& flag) : Flag(flag) { Flag = true; }
    ~Busy() { Flag = false; }
    bool& Flag;
  };

  template <class Result, class F>
  static Callback<Result> Adapt(F callable) {
    return AdaptFunction<Result>(std::function(std::move(callable)));
  }
  template <class Result, class R>
  static Callback<Result> AdaptFunction(std::function<R()> function) {
    return [function = std::move(function)](Argument const&) { return static_cast<Result>(function()); };
  }
  template <class Result, class R, class A>
  static Callback<Result> AdaptFunction(std::function<R(A)> function) {
    using Type = std::remove_cvref_t<A>;
    if constexpr (std::is_same_v<Type, Argument>) {
      return [function = std::move(function)](Argument const& all) { return static_cast<Result>(function(all)); };
    } else {
      static_assert((std::is_same_v<Type, Arguments> || ...), "No event of this machine carries such an argument.");
      return [function = std::move(function)](Argument const& all) {
        auto const* const argument = std::get_if<Type>(&all);
        if (!argument) throw std::invalid_argument("The event came without the argument that an action needs.");
        return static_cast<Result>(function(*argument));
      };
    }
  }

  Node& NodeOf(State state) { return m_Nodes.try_emplace(state, state).first->second; }

  void Nest(Node& parent, Node& child) {
    for (auto const* node = &parent; node; node = node->Parent) {
      if (node == &child) throw std::logic_error("A state cannot lie inside itself.");
    }
    if (child.Parent) throw std::logic_error("A state lies in one super-state only.");
    child.Parent = &parent;
    if (!parent.Initial) parent.Initial = &child;
  }

  template <class F>
  void Guarded(F const& call) {
    try {
      call();
    } catch (...) {
      Failed(std::current_exception());
    }
  }
  void RunAll(std::vector<Callback<void>> const& actions, Argument const& argument) {
    for (auto const& action : actions) Guarded([&] { action(argument); });
  }

  void HandleWaiting() {
    if (m_IsBusy || !m_Current) return;
    Busy const busy(m_IsBusy);
    while (!m_Waiting.empty()) {
      Fired const fired = std::move(m_Waiting.front());
      m_Waiting.pop_front();
      Handle(fired);
    }
  }

  void Handle(Fired const& fired) {
    for (Node* source = m_Current; source; source = source->Parent) {
      for (auto const& transition : source->Transitions) {
        if (transition.On != fired.Id || !Holds(transition.Guard, fired.With)) continue;
        State const before = m_Current->Id;
        Carry(*source, transition, fired.With);
        Guarded([&] { Completed(before, m_Current->Id); });
        return;
      }
    }
    Guarded([&] { Declined(m_Current->Id, fired.Id, fired.With); });
  }

  bool Holds(Callback<bool> const& guard, Argument const& argument) {
    bool holds = !guard;
    if (guard) Guarded([&] { holds = guard(argument); });
    return holds;
  }

  void Carry(Node& source, Transition const& transition, Argument const& argument) {
    if (!transition.Target) {
      RunAll(transition.Actions, argument);
      return;
    }
    Node* stays = &source;
    while (stays && !Encloses(*stays, *transition.Target)) stays = stays->Parent;
    for (Node* node = m_Current; node != stays; node = node->Parent) {
      RunAll(node->Exit, argument);
      if (node->Parent) node->Parent->Last = node;
      Guarded([&] { Left(node->Id); });
    }
    RunAll(transition.Actions, argument);
    m_Current = &Enter(stays, *transition.Target, argument);
  }

  // Enters all states below `active` down to the target, then its initial sub-states; returns the innermost one.
  Node& Enter(Node const* active, Node& target, Argument const& argument) {
    EnterPath(active, &target, argument);
    Node* innermost = &target;
    while (innermost->Initial) {
      innermost = innermost->HasHistory && innermost->Last ? innermost->Last : innermost->Initial;
      EnterOne(*innermost, argument);
    }
    return *innermost;
  }
  void EnterPath(Node const* active, Node* node, Argument const& argument) {
    if (node == active) return;
    EnterPath(active, node->Parent, argument);
    EnterOne(*node, argument);
  }
  void EnterOne(Node& node, Argument const& argument) {
    RunAll(node.Entry, argument);
    Guarded([&] { Entered(node.Id); });
  }

  static bool Encloses(Node const& outer, Node const& inner) {
    Node const* node = inner.Parent;
    while (node && node != &outer) node = node->Parent;
    return node;
  }

  std::map<State, Node> m_Nodes;
  Node* m_Current = nullptr;
  std::deque<Fired> m_Waiting;
  bool m_IsBusy = false;
  bool m_IsStopped = false;
};

}  // namespace Kavrel::Orvo
