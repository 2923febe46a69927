/*
 * Builds one nested state machine and compares the log of its notifications with expected text.
 * The handlers of the machine's notifications and the actions write into the same m_Log, so the
 * text shows their order; TakeLog() returns it and empties it. A fired event is offered to the
 * innermost active state and then outwards to the enclosing ones until a transition takes it. Some
 * tests add transitions and actions of their own before they start the machine.
 */
#include "platform/StateMachine.h"

#include <gtest/gtest.h>

#include <QStringList>

#include "platform/EnumName.h"

namespace Kavrel::Orvo {
namespace {

// Run { Menu, Page { Table { Row, Cell }, Graph }, Kept (history) { First, Second { Left, Right } } }, Out
enum class State { Run, Menu, Page, Table, Row, Cell, Graph, Kept, First, Second, Left, Right, Out };
enum class Trigger {
  ToMenu,
  ToPage,
  ToTable,
  ToGraph,
  ToCell,
  ToKept,
  ToRight,
  ToRun,
  ToOut,
  Again,
  Stay,
  Choose,
  Fail
};

class StateMachineTest : public testing::Test {
 protected:
  using Machine = StateMachine<State, Trigger, int, QString>;

  StateMachineTest() {
    using enum State;
    using enum Trigger;
    // The first state listed is the one entered by default: going to Page also enters Table and
    // Row.
    m_Machine.In(Run).Contains({Menu, Page, Kept});
    m_Machine.In(Run).On(ToMenu).GoTo(Menu).Do(Note("act"));
    m_Machine.In(Run).On(ToPage).GoTo(Page);
    m_Machine.In(Run).On(ToCell).GoTo(Cell);
    m_Machine.In(Run).On(ToKept).GoTo(Kept);
    m_Machine.In(Run).On(ToRight).GoTo(Right);
    m_Machine.In(Run).On(ToOut).GoTo(Out).Do(Note("one")).Do(Note("two"));
    // Names its own state as the target, so Run itself is left and entered again. Row has an Again
    // of its own, which comes first while Row is active.
    m_Machine.In(Run).On(Again).GoTo(Run);
    m_Machine.In(Page).Contains({Table, Graph});
    m_Machine.In(Page).On(ToTable).GoTo(Table);
    m_Machine.In(Page).On(ToGraph).GoTo(Graph);
    // Without GoTo no state is left or entered; only the action runs, and Completed names the same
    // state twice.
    m_Machine.In(Page).On(Stay).Do(Note("stay"));
    m_Machine.In(Table).Contains({Row, Cell});
    m_Machine.In(Row).On(Again).GoTo(Row);
    m_Machine.In(Row).On(ToRun).GoTo(Run);
    m_Machine.In(Kept).WithHistory().Contains({First, Second});
    m_Machine.In(Second).Contains({Left, Right});
    m_Machine.In(Out).On(ToCell).GoTo(Cell);
    m_Subscriptions.push_back(m_Machine.Entered.Subscribe([this](State state) { m_Log << "+" + EnumName(state); }));
    m_Subscriptions.push_back(m_Machine.Left.Subscribe([this](State state) { m_Log << "-" + EnumName(state); }));
    m_Subscriptions.push_back(m_Machine.Completed.Subscribe(
        [this](State before, State after) { m_Log << EnumName(before) + ">" + EnumName(after); }));
    m_Subscriptions.push_back(m_Machine.Declined.Subscribe(
        [this](State, Trigger event, Machine::Argument const&) { m_Log << "declined " + EnumName(event); }));
    m_Subscriptions.push_back(m_Machine.Failed.Subscribe([this](std::exception_ptr const&) { m_Log << "failed"; }));
  }

  std::function<void()> Note(QString const& text) {
    return [this, text] { m_Log << text; };
  }
  QString TakeLog() { return std::exchange(m_Log, {}).join(" "); }

  Machine m_Machine;
  QStringList m_Log;
  // Declared last, so the subscriptions are destroyed before the log that their handlers write to.
  std::vector<Subscription> m_Subscriptions;
};

TEST_F(StateMachineTest, LeavesAndEntersInOrder) {
  m_Machine.Start(State::Menu);
  EXPECT_EQ(TakeLog(), "+Run +Menu");
  struct Case {
    Trigger Event;
    char const* Expected;
  } const cases[] = {
      {Trigger::ToPage, "-Menu +Page +Table +Row Menu>Row"},
      {Trigger::Again, "-Row +Row Row>Row"},
      {Trigger::ToPage, "-Row -Table -Page +Page +Table +Row Row>Row"},  // of Run: names the active sub-state
      {Trigger::ToTable, "-Row -Table +Table +Row Row>Row"},
      {Trigger::Stay, "stay Row>Row"},
      {Trigger::ToGraph, "-Row -Table +Graph Row>Graph"},
      {Trigger::ToCell, "-Graph -Page +Page +Table +Cell Graph>Cell"},
      {Trigger::ToOut, "-Cell -Table -Page -Run one two +Out Cell>Out"},
      {Trigger::Stay, "declined Stay"},
      {Trigger::ToCell, "-Out +Run +Page +Table +Cell Out>Cell"},
      {Trigger::Again, "-Cell -Table -Page -Run +Run +Menu Cell>Menu"},
      {Trigger::ToMenu, "-Menu act +Menu Menu>Menu"},
      {Trigger::ToPage, "-Menu +Page +Table +Row Menu>Row"},
      {Trigger::ToRun, "-Row -Table -Page -Run +Run +Menu Row>Menu"},  // the target encloses the source
      {Trigger::ToKept, "-Menu +Kept +First Menu>First"},
      {Trigger::ToRight, "-First -Kept +Kept +Second +Right First>Right"},
      {Trigger::ToMenu, "-Right -Second -Kept act +Menu Right>Menu"},
      {Trigger::ToKept, "-Menu +Kept +Second +Left Menu>Left"},  // history is one level deep
  };
  // The state carries over from case to case, so the order of the table matters. ToPage, a
  // transition of Run, leaves Row, Table and Page and enters them again, while ToTable, one of
  // Page, keeps Page. Kept remembers Second after Right was active, but Second has no history and
  // starts with Left.
  for (auto const& [event, expected] : cases) {
    m_Machine.Fire(event);
    EXPECT_EQ(TakeLog(), expected) << EnumName(event).toStdString();
  }
}

// With 3 the first guard is false, the second throws, which is reported and counts as not met, and
// the third holds. With 1 no guard of Menu holds, so Run handles the event.
TEST_F(StateMachineTest, TakesTheFirstTransitionWhoseGuardHoldsThenAsksOutwards) {
  auto menu = m_Machine.In(State::Menu);
  menu.On(Trigger::Choose).If([](int page) { return page > 5; }).Do(Note("large"));
  menu.On(Trigger::Choose).If([]() -> bool { throw std::runtime_error("broken"); }).Do(Note("never"));
  menu.On(Trigger::Choose).If([](int page) { return page > 2; }).Do(Note("middle"));
  m_Machine.In(State::Run).On(Trigger::Choose).Do([this](int page) { m_Log << QString::number(page); });
  m_Machine.Start(State::Run);
  TakeLog();
  m_Machine.Fire(Trigger::Choose, 7);
  m_Machine.Fire(Trigger::Choose, 3);
  m_Machine.Fire(Trigger::Choose, 1);
  EXPECT_EQ(TakeLog(), "large Menu>Menu failed middle Menu>Menu failed 1 Menu>Menu");
}

// Events fired by an action wait until the current one is done. Choose, held since before the
// start, puts ToMenu ahead of the ToPage that the entry of Menu had queued, and ToKept and ToOut
// behind it. Entering Menu again queues another ToPage, which comes last and is declined in Out.
TEST_F(StateMachineTest, HandlesEventsOneAtATime) {
  m_Machine.In(State::Menu).OnEntry([this] { m_Machine.Fire(Trigger::ToPage); });
  m_Machine.In(State::Menu).On(Trigger::Choose).Do([this] {
    m_Machine.Fire(Trigger::ToKept);
    m_Machine.Fire(Trigger::ToOut);
    m_Machine.FireWithPriority(Trigger::ToMenu);
  });
  m_Machine.Fire(Trigger::Choose);  // before the start: waits
  EXPECT_EQ(TakeLog(), "");
  m_Machine.Start(State::Menu);
  EXPECT_EQ(TakeLog(),
            "+Run +Menu Menu>Menu -Menu act +Menu Menu>Menu -Menu +Page +Table +Row Menu>Row "
            "-Row -Table -Page +Kept +First Row>First -First -Kept -Run one two +Out First>Out declined ToPage");
}

// A throwing action stops neither the transition nor the actions after it. Entered is raised after
// the entry actions, so "+Graph" follows "text next".
TEST_F(StateMachineTest, FailingActionIsReportedAndTheTransitionCompletes) {
  m_Machine.In(State::Graph).OnEntry([this](QString const& text) { m_Log << text; }).OnEntry(Note("next"));
  m_Machine.In(State::Menu).On(Trigger::Fail).GoTo(State::Graph).Do([] { throw std::runtime_error("broken"); });
  m_Machine.Start(State::Menu);
  TakeLog();
  m_Machine.Fire(Trigger::Fail, "text");
  EXPECT_EQ(TakeLog(), "-Menu failed +Page text next +Graph Menu>Graph");
  m_Machine.Fire(Trigger::ToGraph, 3);  // an argument of another type than the entry action takes
  EXPECT_EQ(TakeLog(), "-Graph failed next +Graph Graph>Graph");
}

TEST_F(StateMachineTest, StopEndsTheHandling) {
  m_Machine.In(State::Menu).OnExit([this] {
    // Stop() lets the transition in progress finish, but this queued event and the later ToMenu
    // are not handled.
    m_Machine.Fire(Trigger::ToOut);
    m_Machine.Stop();
  });
  m_Machine.Start(State::Menu);
  TakeLog();
  m_Machine.Fire(Trigger::ToPage);
  m_Machine.Fire(Trigger::ToMenu);
  EXPECT_EQ(TakeLog(), "-Menu +Page +Table +Row Menu>Row");
}

TEST(EnumName, KnowsNamesBothWays) {
  EXPECT_EQ(EnumName(State::Run), "Run");
  // A value without a name gives its number. The way back is case-sensitive and gives nullopt for
  // an unknown name.
  EXPECT_EQ(EnumName(static_cast<State>(77)), "77");
  EXPECT_EQ(EnumFromName<State>(u"Out"), State::Out);
  EXPECT_EQ(EnumFromName<State>(u"out"), std::nullopt);
  EXPECT_EQ(EnumEntries<State>().size(), 13);
}

}  // namespace
}  // namespace Kavrel::Orvo
