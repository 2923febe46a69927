/*
 * Drives a popup stack with a clock that is moved by hand: a test shows popups or builds dialogs,
 * presses buttons by their index, lets time pass and compares the lines that the handlers noted.
 * Closing has two moments: the popup leaves the list at once, but its close handler runs only
 * after the fade, when a frame is stepped. Tests of close handlers therefore let half a second
 * pass before they read the lines.
 */
#include "gui/dialogs/popups/PopupStack.h"

#include <gtest/gtest.h>

#include <QCoreApplication>

#include "gui/dialogs/input/GenericNumericInput.h"
#include "gui/dialogs/popups/DialogBuilder.h"

namespace Kavrel::Orvo {
namespace {

class NotesPopup : public ViewModelBase {};
class Picture : public VM {};

class PopupStackTest : public testing::Test {
 protected:
  // The clock moves before the step, so that this one frame sees all of the time as elapsed.
  void Pass(double seconds) {
    m_Clock.Advance(seconds);
    m_Frames.Step();
  }
  // The handler keeps the pointer and not a copy of the text, so the text must live as long as the
  // handler; a literal does.
  PopupWindow::Handler Note(char const* line) {
    return [this, line] { m_Lines << line; };
  }
  // Runs the action directly, without a view. The dialog must still exist, so a second press has
  // to come before the popup is destroyed.
  static void Press(QPointer<Dialog> const& dialog, int button) { dialog->Buttons.At(button)->Action->Execute(); }

  // The order matters: the loop needs the clock and the stack needs the texts and the loop, so the
  // stack is created after them and destroyed before them.
  ManualClock m_Clock;
  FrameLoop m_Frames{m_Clock};
  TestLexicon m_Lexicon{{{"ConfirmDialog_Buttons_Yes", "Yes"}, {"Dialog_DoNotShowAgain", "Not again"}}};
  PopupStack m_Popups{m_Lexicon, m_Frames};
  QStringList m_Lines;
};

TEST_F(PopupStackTest, AClosedPopupLeavesTheStackAtOnceAndTheScreenAfterTheFade) {
  NotesPopup notes;
  PopupWindow& window = m_Popups.Show(notes, Note("closed"));
  EXPECT_EQ(m_Popups.List(), std::vector{&window});

  notes.RequestClose();
  notes.RequestClose();
  EXPECT_TRUE(m_Popups.List().empty());
  EXPECT_FALSE(window.IsOpen());
  // After 0.4 s the fade is still running. At 0.5 s it is over and the handler has run, once in
  // spite of the two requests.
  Pass(0.4);
  EXPECT_EQ(m_Lines, QStringList());
  Pass(0.1);
  EXPECT_EQ(m_Lines, QStringList("closed"));
}

TEST_F(PopupStackTest, PopsTheNewestAndReturnsWhetherThereWereEnough) {
  NotesPopup notes;
  Picture picture;
  NotesPopup moreNotes;
  PopupWindow const* const first = &m_Popups.Show(notes);
  m_Popups.Show(picture);
  m_Popups.Show(moreNotes);

  // Popping 0 asks for nothing and succeeds. Popping -1 fails and removes none: after the single
  // pop that follows, two of the three are left.
  EXPECT_TRUE(m_Popups.Pop(0));
  EXPECT_FALSE(m_Popups.Pop(-1));
  EXPECT_TRUE(m_Popups.Pop());
  EXPECT_EQ(m_Popups.List().size(), 2u);
  m_Popups.CloseAllBut<NotesPopup>();
  EXPECT_EQ(m_Popups.List().front(), first);
  EXPECT_EQ(m_Popups.List().size(), 1u);
  // Asked for 3 with 1 open, it closes that one and returns that there were too few.
  EXPECT_FALSE(m_Popups.Pop(3));
  EXPECT_TRUE(m_Popups.List().empty());
}

TEST_F(PopupStackTest, APopupClosesWithItsContentAndDestroysWhatItOwns) {
  {
    NotesPopup notes;
    m_Popups.Show(notes, Note("closed"));
  }
  // Nobody asked the popup to close; the end of its content was enough.
  EXPECT_TRUE(m_Popups.List().empty());
  QPointer<VM> const owned = m_Popups.Show(std::make_unique<NotesPopup>()).Content();
  m_Popups.CloseAll();
  Pass(0.5);
  // No event loop runs here, so objects waiting for a deferred delete would live on until their
  // events are sent by hand.
  QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  EXPECT_EQ(m_Lines, QStringList("closed"));
  EXPECT_FALSE(owned);
  // Open popups are destroyed with the stack.
  m_Popups.Show(std::make_unique<NotesPopup>());
}

TEST_F(PopupStackTest, AnAlertRunsItsActionOnceUnlessItIsSuppressed) {
  auto const alert = [this](bool isSilenced) {
    return AlertDialogBuilder(m_Popups)
        .Title("Battery")
        .OnOk([this](Dialog& dialog) { m_Lines << (dialog.Suppress() ? "ok, never again" : "ok"); })
        .Suppress(isSilenced)
        .Show();
  };
  // A suppressed alert returns a null dialog and opens nothing. Its action does not run either, or
  // there would be a second line at the end.
  EXPECT_FALSE(alert(true));
  EXPECT_TRUE(m_Popups.List().empty());

  auto const dialog = alert(false);
  EXPECT_FALSE(dialog->ShowCloseButton());
  EXPECT_EQ(dialog->SuppressMessage(), "Not again");
  dialog->SetSuppress(true);
  Press(dialog, 0);
  Press(dialog, 0);
  EXPECT_EQ(m_Lines, QStringList("ok, never again"));
  EXPECT_TRUE(m_Popups.List().empty());
}

TEST_F(PopupStackTest, ADialogWhoseActionFailsClosesToo) {
  // The exception must neither escape from the press nor keep the dialog open.
  Press(AlertDialogBuilder(m_Popups).OnOk([](Dialog&) { throw std::runtime_error("disk full"); }).Show(), 0);
  EXPECT_TRUE(m_Popups.List().empty());
}

TEST_F(PopupStackTest, AQuestionWithoutAnAnswerCountsAsNo) {
  auto const ask = [this] {
    m_Lines.clear();
    return ConfirmDialogBuilder(m_Popups, Yes::IsHarmless)
        .OnOk([this](Dialog&) { m_Lines << "yes"; })
        .OnCancel(Note("no"))
        .Show();
  };
  Press(ask(), 0);
  Pass(0.5);
  EXPECT_EQ(m_Lines, QStringList("yes"));
  // The second button notes the no at once, and the end of the fade must not note it again.
  Press(ask(), 1);
  EXPECT_EQ(m_Lines, QStringList("no"));
  Pass(0.5);
  EXPECT_EQ(m_Lines, QStringList("no"));
  // Dismissing presses no button, yet it has to count as a no.
  ask()->Dismiss();
  Pass(0.5);
  EXPECT_EQ(m_Lines, QStringList("no"));
}

TEST_F(PopupStackTest, ADialogWithAnyButtonsRunsTheOneThatIsPressed) {
  auto const dialog = DialogBuilder(m_Popups)
                          .AddButton(
                              "Replace", [this](Dialog&) { m_Lines << "replace"; }, "Icon.File.Replace")
                          .AddButton("Skip", {}, "Icon.File.Skip", "skip")
                          .OnClose(Note("closed"))
                          .Show();
  EXPECT_EQ(dialog->WidthOfScreen(), 0.7);
  // Skip has no action but still closes the dialog, so Replace must not run when it is pressed
  // afterwards.
  Press(dialog, 1);
  Press(dialog, 0);
  Pass(0.5);
  EXPECT_EQ(m_Lines, QStringList("closed"));
}

TEST_F(PopupStackTest, AnEnteredNumberIsPassedOnAsAWholeOne) {
  struct Case {
    double Entered;
    int Given;
  };
  // Fractions are cut toward zero, so 12.9 gives 12 and -12.9 gives -12. NaN gives 0, and 3e9,
  // which is too large for an int, gives the largest one.
  for (auto const& [entered, given] : {Case{12.9, 12}, {-12.9, -12}, {std::nan(""), 0}, {3e9, 2147483647}}) {
    std::vector<int> numbers;
    GenericNumericInput::Dialog(
        m_Popups, [&](int number) { numbers.push_back(number); }, "Points", "Add");
    auto* const input = qobject_cast<GenericNumericInput*>(m_Popups.List().back()->Content());
    input->SubmitCommand()->Execute(entered);
    // The first submit has closed the popup, so the second must not pass the number on again.
    input->SubmitCommand()->Execute(entered);
    EXPECT_EQ(numbers, std::vector{given});
    EXPECT_TRUE(m_Popups.List().empty());
  }
  GenericNumericInput::Dialog(
      m_Popups, [](int) { throw std::runtime_error("not stored"); }, "Points", "Add");
  qobject_cast<GenericNumericInput*>(m_Popups.List().back()->Content())->SubmitCommand()->Execute(1);
  EXPECT_TRUE(m_Popups.List().empty());
}

}  // namespace
}  // namespace Kavrel::Orvo
