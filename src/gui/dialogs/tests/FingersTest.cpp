/*
 * Taps and clicks at window positions and checks which of them count when the thing below the
 * finger has just changed: keypad keys that slide in, fields that move, a list that glides. Pass
 * moves the clock, so two taps without a Pass between them are a quick pair, while WaitUntil and
 * processEvents let animations and events run.
 */
#include <QTest>

#include "gui/dialogs/Dialogs.h"
#include "gui/framework/tests/FrameFixture.h"
#include "testing/WaitUntil.h"

namespace Kavrel::Orvo {
namespace {

class FingersTest : public FrameFixture {
 protected:
  FingersTest() {
    m_Dialogs.ProvideTo(m_Engine);
    m_Window.show();
    // EXPECT, since the ASSERT macros return and cannot be used in a constructor.
    EXPECT_TRUE(QTest::qWaitForWindowExposed(&m_Window, 60000));
  }
  void Pass(double seconds) {
    m_Clock.Advance(seconds);
    m_Frames.Step();
  }
  // Each touch sequence is sent when its temporary object is destroyed, at the end of the
  // statement, so the press arrives before the release.
  void Tap(QPoint const& place) {
    QTest::touchEvent(&m_Window, m_Screen).press(0, place);
    QTest::touchEvent(&m_Window, m_Screen).release(0, place);
  }
  // The place as of now: a field that moves with the focus needs a new call after the tap.
  static QPoint Middle(QQuickItem const* item) {
    return item->mapToScene({item->width() / 2, item->height() / 2}).toPoint();
  }

  Dialogs m_Dialogs{m_Frame, m_Lexicon, m_Frames};
  QPointingDevice* const m_Screen = QTest::createTouchDevice();
};

TEST_F(FingersTest, TheSecondOfTwoQuickTapsDoesNotPressWhatHasJustCome) {
  auto const page = Show(R"(import Orvo.Dialogs
      Item { width: 1280; height: 800; property int taps: 0
      InputField { objectName: "field"; x: hasKeyboardFocus ? 600 : 980; y: 440 }
      Tappable { objectName: "left"; onClicked: ++parent.taps }
      Sidebar { objectName: "sidebar"; vm: Gui.RightSideVM } })");
  auto const* const field = qobject_cast<InputField*>(Named(page, "field"));
  QQuickItem const* const sidebar = Named(page, "sidebar");
  // Taken while the field is still at x 980. With the focus it moves to 600, and a key of the
  // keypad comes to lie at this place.
  QPoint const place = Middle(field), otherKey = place + QPoint(0, -100);
  auto const waitForKeypad = [&](bool isOpen) {
    double const end = isOpen ? 1280 - sidebar->width() : 1280;
    WaitUntil([&] { return sidebar->x() == end; }, "the keypad");
    m_Window.grabWindow();  // lays out the keys
  };
  Pass(1);
  Tap(place);
  waitForKeypad(true);
  // The user may have meant a double tap on the field, but the keypad lies there now, so it must
  // type nothing.
  Tap(place);
  EXPECT_EQ(field->StringValue(), "");
  // Typed quickly, every digit counts.
  Tap(otherKey);
  Tap(otherKey);
  // The same place types now, since other keys were tapped in between.
  Tap(place);
  EXPECT_EQ(field->StringValue().size(), 3);
  Pass(1);
  m_Frame.Root.CloseSidebar(LayoutRootViewModel::Right);  // by itself, long after the last tap
  waitForKeypad(false);
  Tap(place);
  waitForKeypad(true);
  Pass(0.1);  // the time begins when the main thread is free again
  Pass(0.4);
  Tap(place);
  EXPECT_EQ(field->StringValue().size(), 1);  // replaces the old value

  // A mouse quickly reaches what is near.
  Pass(1);
  m_Frame.Root.CloseSidebar(LayoutRootViewModel::Right);
  waitForKeypad(false);
  QTest::mouseClick(&m_Window, Qt::LeftButton, {}, place);
  waitForKeypad(true);
  QTest::mouseClick(&m_Window, Qt::LeftButton, {}, place);
  // Fifteen pixels away is far enough for a mouse: both clicks type at once, the first one
  // replacing the old digit.
  for (int i = 0; i < 2; ++i) QTest::mouseClick(&m_Window, Qt::LeftButton, {}, place + QPoint(0, 15));
  EXPECT_EQ(field->StringValue().size(), 2);

  // Beside the sidebar nothing has changed.
  QPoint const left = Middle(Named(page, "left"));
  Pass(1);
  Tap(left);
  m_Frame.Root.CloseSidebar(LayoutRootViewModel::Right);
  // Same place and no time in between, yet it counts, as no keypad has come or gone there.
  Tap(left);
  EXPECT_EQ(page->property("taps"), 2);
}

TEST_F(FingersTest, ADoubleTapSelectsWhatAFieldContains) {
  // The page moves its fields when the keypad opens.
  auto const page = Show(R"(import Orvo.Dialogs
      Item { width: 1280; height: 800
      InputField { id: number; objectName: "number"; realValue: 300; y: hasKeyboardFocus ? 300 : 100 }
      InputField { realValue: 400; y: number.hasKeyboardFocus ? 100 : 300 }
      TextInputField { objectName: "name"; y: 500; isSuggested: true; text: "Pump 7" } })");
  auto const* const number = qobject_cast<InputField*>(Named(page, "number"));
  QQuickItem const* const name = Named(page, "name");
  for (bool const isMouse : {false, true}) {
    auto const tap = [&](QPoint const& place) {
      isMouse ? QTest::mouseClick(&m_Window, Qt::LeftButton, {}, place) : Tap(place);
      QCoreApplication::processEvents();
    };
    for (QQuickItem const* const field : {static_cast<QQuickItem const*>(number), name}) {
      auto const isSelected = [&] {
        return field == number ? number->IsSelected() : name->property("selectedText") == "Pump 7";
      };
      QPoint const place = Middle(field);
      Pass(1);
      // The first tap moves number from y 100 to 300 and the other field into its place. The
      // second one lands on that other field but still has to select number.
      tap(place);
      tap(place);
      EXPECT_TRUE(isSelected()) << isMouse;
      Pass(0.1);
      Pass(1);
      tap(Middle(field));
      EXPECT_FALSE(isSelected()) << "a later tap edits it";
    }
    m_Frame.Root.CloseSidebar(LayoutRootViewModel::Right);
    // Another field is below the finger now, also when the second tap comes late.
    Pass(1);
    QPoint const place = Middle(number);
    tap(place);
    Pass(0.1);
    Pass(0.5);
    tap(place);
    EXPECT_TRUE(number->IsSelected()) << isMouse;
    tap(Middle(name));
    EXPECT_TRUE(name->hasActiveFocus()) << "a quick tap elsewhere counts";
    m_Frame.Root.CloseSidebar(LayoutRootViewModel::Right);
  }
}

TEST_F(FingersTest, WhatTheUserHasTypedIsNotReplacedWhenHeCorrectsIt) {
  auto const page = Show(R"(Item { width: 1280; height: 800
      TextInputField { id: name; objectName: "name"; isSuggested: true; text: "Electric motor" }
      TextInputField { objectName: "other"; y: 300; nextField: name } })");
  QQuickItem* const name = Named(page, "name");
  // Commits the text as an input method does, then leaves the field by tapping the other one. A
  // second passes before and after that tap, so that it is not taken for half of a double tap.
  auto const type = [&](QString const& text) {
    QCoreApplication::processEvents();
    QInputMethodEvent typed;
    typed.setCommitString(text);
    QCoreApplication::sendEvent(name, &typed);
    Pass(1);
    Tap(Middle(Named(page, "other")));
    Pass(1);
    return name->property("text").toString().toStdString();
  };
  Tap(Middle(name));
  EXPECT_EQ(type("Fan 3"), "Fan 3");
  Tap(Middle(name));
  EXPECT_EQ(type("1"), "Fan 31");
  // The focus is on "other", whose nextField is the name. Arriving by key must not lead to
  // replacing the corrected text either.
  QTest::keyClick(&m_Window, Qt::Key_Return);  // goes on to the name
  EXPECT_EQ(type(" B"), "Fan 31 B");
}

TEST_F(FingersTest, AFingerThatStopsAListPressesNothing) {
  auto const list = Show(R"(
      Flickable { width: 400; height: 800; contentHeight: 100000; property int taps: 0
      Tappable { width: 400; height: 100000; onClicked: ++parent.parent.taps } })");
  // Gliding comes first: the tap that stops the list leaves taps at 0, and the one on the resting
  // list makes it 1.
  for (bool const isGliding : {true, false}) {
    // Does nothing while a flick is under way, so it may be called repeatedly.
    auto const push = [&] {
      if (!list->property("flicking").toBool())
        QMetaObject::invokeMethod(list.get(), "flick", Q_ARG(double, 0), Q_ARG(double, -2500));
      QCoreApplication::processEvents();
    };
    auto const isQuick = [&] { return std::abs(list->property("verticalVelocity").toDouble()) >= 1000; };
    if (isGliding) WaitUntil(isQuick, "the list to glide", push);
    Tap({200, 400});
    EXPECT_EQ(list->property("taps"), isGliding ? 0 : 1);
    WaitUntil([&] { return !list->property("moving").toBool(); }, "the list to stop");
  }
}

}  // namespace
}  // namespace Kavrel::Orvo
