/*
 * Sends keys and clicks to a window and checks which button of a dialog, the keypad or a side menu
 * they press, and whether the page behind gets them too. The page has a main button, a field, the
 * right sidebar and the popup layer. A test opens something, lets time go by with Pass or waits
 * for the sidebar to slide in, presses a key, and then looks at callbacks or at the page's count
 * of clicks.
 */
#include <QTest>

#include "gui/dialogs/Dialogs.h"
#include "gui/dialogs/popups/DialogBuilder.h"
#include "gui/dialogs/sidebar/SideMenuItems.h"
#include "gui/framework/tests/FrameFixture.h"
#include "testing/WaitUntil.h"

namespace Kavrel::Orvo {
namespace {

// The page is made by a member initialiser, so it exists before the constructor's body runs; it is
// destroyed before m_Dialogs, which is declared above it.
class DialogKeysTest : public FrameFixture {
 protected:
  DialogKeysTest() : FrameFixture({{"ConfirmDialog_Buttons_Yes", "Yes"}, {"Keyboard_Done", "Done"}}) {
    m_Dialogs.ProvideTo(m_Engine);
    m_Window.show();
  }

  // The clock goes first, so that the frame step already sees the new time.
  void Pass(double seconds) {
    m_Clock.Advance(seconds);
    m_Frames.Step();
    m_Window.grabWindow();  // lays out the buttons
  }
  // Both events are delivered before it returns. The release matters: a dialog's button answers on
  // it, as AHeldKeyPressesOneDialogOnly shows.
  void Press(Qt::Key key) {
    for (auto const type : {QEvent::KeyPress, QEvent::KeyRelease}) {
      QKeyEvent event(type, key, Qt::NoModifier);
      QCoreApplication::sendEvent(&m_Window, &event);
    }
  }
  int TimesMeasured() const { return m_Page->property("measured").toInt(); }

  Dialogs m_Dialogs{m_Frame, m_Lexicon, m_Frames};
  // The page's main button is below the dialog's.
  std::unique_ptr<QQuickItem> m_Page = Show(R"(import Orvo.Dialogs
      Item { id: page; width: 1280; height: 800; property int measured: 0
      MainAction { anchors.centerIn: parent; width: 600; height: 400; onClicked: ++page.measured }
      InputField { objectName: "field" }
      Sidebar { objectName: "sidebar"; vm: Gui.RightSideVM }
      VmLoader { anchors.fill: parent; vm: Gui.Popups } })");
};

// Each case presses its key 0.1 s after the dialog was shown, when it must do nothing, and again
// at 0.4 s, when it counts.
TEST_F(DialogKeysTest, PressTheMainButtonOrGoBackButNeverDelete) {
  QString answer;
  auto const note = [&answer](char const* text) { return [&answer, text](auto&...) { answer = text; }; };
  auto const message = [&] { AlertDialogBuilder(m_Dialogs.Popups).Title("Battery").OnOk(note("ok")).Show(); };
  auto const ask = [&](Yes effect) {
    ConfirmDialogBuilder question(m_Dialogs.Popups, effect);
    question.Title("Sure?").OnOk(note("yes")).OnCancel([&] { answer = "no"; }).Show();
  };
  struct Case {
    std::function<void()> Show;
    Qt::Key Key;
    // Empty if the key leaves the dialog open.
    char const* Answer;
  };
  for (auto const& [show, key, expected] : std::vector<Case>{
           {message, Qt::Key_Return, "ok"},
           {message, Qt::Key_F12, "ok"},
           {message, Qt::Key_Escape, "ok"},
           {[&] { ask(Yes::IsHarmless); }, Qt::Key_Enter, "yes"},
           {[&] { ask(Yes::IsHarmless); }, Qt::Key_F12, "yes"},
           {[&] { ask(Yes::IsHarmless); }, Qt::Key_Escape, "no"},
           {[&] { ask(Yes::Deletes); }, Qt::Key_Return, ""},
           {[&] { ask(Yes::Deletes); }, Qt::Key_F12, ""},
           {[&] { ask(Yes::Deletes); }, Qt::Key_Escape, "no"},
       }) {
    answer.clear();
    show();
    Pass(0.1);
    Press(key);  // too soon: the user has not seen the dialog
    Pass(0.3);
    EXPECT_EQ(m_Dialogs.Popups.List().size(), 1u);
    Press(key);
    Press(Qt::Key_F12);  // too late: the dialog has closed
    // Closes only what the keys left open; for a question this counts as cancelling. With
    // Yes::Deletes and F12, no press is answered, then OnCancel writes "no".
    m_Dialogs.Popups.CloseAll();
    Pass(0.5);
    EXPECT_EQ(answer, *expected ? expected : "no") << key;
  }
  EXPECT_EQ(TimesMeasured(), 0);
  // Without a dialog, Return still does nothing on the page but F12 presses its main button, so
  // the zero above is not due to a dead key.
  Press(Qt::Key_Return);
  EXPECT_EQ(TimesMeasured(), 0);
  Press(Qt::Key_F12);
  EXPECT_EQ(TimesMeasured(), 1);
}

TEST_F(DialogKeysTest, AHeldKeyPressesOneDialogOnly) {
  int answers = 0;
  auto const ask = [&] { AlertDialogBuilder(m_Dialogs.Popups).OnOk([&](Dialog&) { ++answers; }).Show(); };
  ask();
  ask();
  Pass(0.4);
  // One real press, then the repeats that a held key sends. Each comes 0.4 s after the one before,
  // late enough for a dialog to accept a key.
  for (bool const isRepeated : {false, true, true, true}) {
    QKeyEvent press(QEvent::KeyPress, Qt::Key_F12, Qt::NoModifier, {}, isRepeated);
    QCoreApplication::sendEvent(&m_Window, &press);
    Pass(0.4);
  }
  EXPECT_EQ(answers, 0);
  // Only one dialog answers, although two are open.
  QKeyEvent release(QEvent::KeyRelease, Qt::Key_F12, Qt::NoModifier);
  QCoreApplication::sendEvent(&m_Window, &release);
  EXPECT_EQ(answers, 1);
}

TEST_F(DialogKeysTest, CloseTheKeypadBeforeThePageBehindIt) {
  auto* const field = qobject_cast<InputField*>(Named(m_Page, "field"));
  QQuickItem const* const sidebar = Named(m_Page, "sidebar");
  for (Qt::Key const key : {Qt::Key_Return, Qt::Key_F12, Qt::Key_Escape}) {
    m_Frame.Focus.SetCurrentFocus(field);
    WaitUntil([&] { return sidebar->x() <= 1280 - sidebar->width(); }, "the sidebar");
    Pass(0.1);
    ASSERT_TRUE(m_Frame.Root.RightSideVM().IsOpen());
    Press(key);
    EXPECT_FALSE(m_Frame.Root.RightSideVM().IsOpen()) << key;
  }
  // F12 is also the key of the page's main button, so this shows that the keypad kept it to
  // itself.
  EXPECT_EQ(TimesMeasured(), 0);
}

TEST_F(DialogKeysTest, AClosedMenuNoLongerHasTheKeyboard) {
  UnitText units(m_Units, m_Lexicon);
  QString name = "Fan 7";
  SidebarMenuVM menu(units, [this] { m_Frame.Root.CloseSidebar(LayoutRootViewModel::Right); });
  menu.AddItem(std::make_unique<StringInputVM>([&](QString const& typed) { name = typed; }, [&] { return name; },
                                               "name", "Icon.Edit", "Name", ""));
  QQuickItem const* const sidebar = Named(m_Page, "sidebar");
  menu.OpenIn(m_Frame.Root);
  WaitUntil([&] { return sidebar->x() <= 1280 - sidebar->width(); }, "the sidebar");
  QTest::mouseClick(&m_Window, Qt::LeftButton, {}, QPoint(1000, 110));
  ASSERT_TRUE(m_Window.focusObject()->inherits("QQuickTextInput"));
  Press(Qt::Key_Return);
  WaitUntil([&] { return !sidebar->isVisible(); }, "the sidebar to close");
  // The entry passes on each change at once, so a digit that still reached its text field would
  // show in name.
  QTest::keyClick(&m_Window, '1');
  EXPECT_EQ(name, "Fan 7");
}

TEST_F(DialogKeysTest, ReturnLeavesAMenuUnlessAnotherOfItsButtonsHasThatKey) {
  UnitText units(m_Units, m_Lexicon);
  int timesClosed = 0, timesNext = 0;
  // The callback only counts and closes nothing, so the menu stays open for all four keys.
  SidebarMenuVM menu(units, [&] { ++timesClosed; });
  auto& name = menu.AddItem(
      std::make_unique<StringInputVM>([](QString const&) {}, [] { return "Pump"; }, "name", "Icon.Edit", "Name", ""));
  ButtonInfo extra;
  QObject::connect(&extra, &ButtonInfo::clicked, [&] { ++timesNext; });
  name.SetButtons({QVariant::fromValue<QObject*>(&extra)});
  menu.OpenIn(m_Frame.Root);
  QQuickItem const* const sidebar = Named(m_Page, "sidebar");
  WaitUntil([&] { return sidebar->x() <= 1280 - sidebar->width(); }, "the sidebar");
  Pass(0.1);
  Press(Qt::Key_Return);
  EXPECT_EQ(std::pair(timesClosed, timesNext), std::pair(1, 0));
  Press(Qt::Key_F12);
  EXPECT_EQ(std::pair(timesClosed, timesNext), std::pair(2, 0));
  // A plain assignment notifies nobody, so Changed is emitted by hand. From then on both keys go
  // to this button, and timesClosed stays at 2.
  extra.BindToKey = "Return";
  Q_EMIT extra.Changed();
  Press(Qt::Key_Return);
  Press(Qt::Key_F12);  // the yellow button
  EXPECT_EQ(std::pair(timesClosed, timesNext), std::pair(2, 2));
  name.SetButtons({});  // the view lives longer than they
}

}  // namespace
}  // namespace Kavrel::Orvo
