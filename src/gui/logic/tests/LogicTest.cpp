#include <QCoreApplication>
#include <QQmlExpression>

#include "foundation/Log.h"
#include "gui/framework/tests/FrameFixture.h"
#include "gui/logic/ISender.h"
#include "testing/MessageCatcher.h"
#include "testing/WaitUntil.h"

namespace Kavrel::Orvo {
namespace {

class LogicTest : public FrameFixture {
 protected:
  ~LogicTest() override {
    m_View.reset();
    EXPECT_EQ(m_Messages.Lines().join('\n').toStdString(), "");
  }

  // `Note { text: "a" }` is an action that appends its text to `log`.
  void Load(QByteArray const& elements) {
    m_View = Show(R"(import Orvo.Logic
      Item { id: view; GM.path: "view"; property string log; property bool a; property bool b; property real n: 3
        component Note: LogicComponent { property string text; function perform(): void { view.log += text } }
        )" + elements +
                  "}");
  }
  QString Run(QString const& code) {
    return QQmlExpression(qmlContext(m_View.get()), m_View.get(), code).evaluate().toString();
  }

  MessageCatcher m_Messages;
  std::unique_ptr<QQuickItem> m_View;
};

TEST_F(LogicTest, ConditionsFollowTheirInputs) {
  struct {
    char const* Condition;
    char const* Outputs;  // at the start, then with a, then with a and b
  } const cases[] = {
      {"And { id: c; InputBool { binding: view.a } InputBool { binding: view.b } }", "001"},
      {"Or { id: c; InputBool { binding: view.a } InputBool { binding: view.b } }", "011"},
      {"Not { id: c; And { InputBool { binding: view.b } } }", "110"},
      {"Equal { id: c; InputBool { binding: view.a } InputBool { binding: view.b } }", "101"},
      {"Equal { id: c; in1: view.a; in2: view.b ? true : undefined }", "111"},
      {"And { id: c; invert: true }", "000"},
      {"Compare { id: c; in1: view.a + view.b; in2: 1; operator: 'GTE' }", "011"},
      {"Compare { id: c; in1: 1; operator: 'other' }", "000"},
      {"IsEmpty { id: c; list: view.b ? [1] : view.a ? [] : undefined }", "110"},
      {"InputElement { id: c; element: view; propertyPath: 'b' }", "001"},
      {"Mux { id: c; sel: view.a; in1: true; in2: view.b }", "101"},
  };
  for (auto const& [condition, outputs] : cases) {
    Load(condition);
    EXPECT_EQ(Run("log = +c.out; a = true; log += +c.out; b = true; log += +c.out"), outputs) << condition;
  }
}

TEST_F(LogicTest, ActionsRunOnEdgesAndChanges) {
  struct {
    char const* Condition;
    char const* Log;
  } const cases[] = {
      {"InputBool { binding: view.a;", "fc|tc|fc|"},
      {"InputBool { binding: !view.a; edge: LogicCondition.Rising;", "fc||tcfc|"},
      {"InputBool { binding: !view.a; edge: LogicCondition.Falling;", "fc|tcfc||"},
      {"NumberChanged { element: view; propertyPath: 'n';", "fc|||tcfc"},
      {"BindingChanged { binding: view.n;", "tfc|||t"},
      {"EventCondition { event: 'Loaded';", "fctcfc|||"},
  };
  for (auto const& [condition, log] : cases) {
    Load(QByteArray(condition) +
         "whenTrue: Note { text: 't' } whenFalse: Note { text: 'f' } whenChanged: Note { text: 'c' } }");
    EXPECT_EQ(Run("log += '|'; a = true; log += '|'; a = false; n = 3; log += '|'; n = 4; log"), log) << condition;
  }
}

TEST_F(LogicTest, AButtonPassesItsParameterToASetterAndAFailureEndsThePass) {
  Load(R"(ConditionButton { id: button; commandConditionPath: "view/set"; parameter: "2.5" }
    CommandCondition { GM.path: "./set"; whenTrue: [
      SetterElement { elementPath: "view"; propertyName: "n"; value: "view/set/commandparameter" },
      SetterElement { element: view; propertyName: "a"; value: "TRUE" },
      SetterElement { element: view; propertyName: "b"; value: "yes" },
      Note { text: "not reached" } ] })");
  EXPECT_EQ(Run("button.clicked(); [n, a, b, log].join()"), "2.5,true,false,");
}

TEST_F(LogicTest, ADelayAndAnAnimationPerformTheirActionsOnce) {
  Load(R"(CommandCondition { id: c; whenTrue: Delay { time: 0.02
    AnimateDouble { targetElement: view; propertyPath: "n"; to: "0.5"; duration: 0.02; completed: Note { text: "x" } } } })");
  EXPECT_EQ(Run("c.execute(1); c.execute(2); log"), "");
  WaitUntil([&] { return !Run("log").isEmpty(); }, "the end of the animation");
  EXPECT_EQ(Run("log + n"), "x0.5");
}

TEST_F(LogicTest, FocusAndEventsReachTheirReceivers) {
  struct : QObject, ISender {
    bool SendNamedEvent(QString const& enumeration, QString const& member, QVariant const& parameter) override {
      Sent = enumeration + ' ' + member + ' ' + parameter.toString();
      return true;
    }
    QString Sent;
  } program;
  m_Frame.Root.SetViewModel(&program);
  Load(R"(Item { GM.path: "./field"; Focus.responder: focused }
    FocusCondition { id: focused; whenTrue: FSMAction { eventValue: "Kavrel.Orvo.ShaftFSMEvent.Measure"; parameter: 2 } }
    InputBool { binding: view.a; whenTrue: SetFocus { elementPath: "view/field" } })");
  Run("a = true");
  EXPECT_EQ(program.Sent, "ShaftFSMEvent Measure 2");
  m_Frame.Root.SetViewModel(nullptr);
}

}  // namespace
}  // namespace Kavrel::Orvo
