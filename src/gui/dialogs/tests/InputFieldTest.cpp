/*
 * Fills in number fields with the keypad, a keyboard, fingers and code, and checks their text,
 * value and focus after each step. Input takes two routes: Tap, TapKey and the key and touch
 * events go through the window, so position, focus and whatever lies on top decide who gets them,
 * while Press and the keyboard's own methods write straight to the field given to SetTarget. Text
 * and RealValue are checked separately because they may differ: the text stays as typed until the
 * field is left, while the value is already converted, limited or none.
 */
#include <QRegularExpression>
#include <QTest>

#include "foundation/Log.h"
#include "gui/dialogs/Dialogs.h"
#include "gui/dialogs/input/InputFieldVM.h"
#include "gui/framework/elements/VisualTree.h"
#include "gui/framework/tests/FrameFixture.h"

namespace Kavrel::Orvo {
namespace {

class Machine : public NotifyPropertyChangedBase {
  Q_OBJECT
  NOTIFIED(double, Diameter, 120)
  NOTIFIED(int, Bolts, 6)
};

// Chooses the buttons of the keypad, as prepare pages do.
class Page : public QObject, public IFocusFinder {
 public:
  // Keeps the lookup function it is given, so that a test can ask for the page's responders by
  // name. Until then FindResponder is empty, and calling it would throw.
  void SetFindResponder(Find find) override { FindResponder = std::move(find); }
  Find FindResponder;
};

// Needs no content: it only puts something on the popup stack that can be closed.
class Notes : public ViewModelBase {};

class InputFieldTest : public FrameFixture {
 protected:
  InputFieldTest() : FrameFixture({{"Keyboard_Next", "Next"}, {"Keyboard_Done", "Done"}}) {
    m_Dialogs.ProvideTo(m_Engine);
    m_Window.show();
    // High is a step of 0.01 mm, so the fields show two decimals unless their classification
    // allows fewer; many expected texts rest on that.
    m_Units.SetDefaultResolution(PredefinedResolutions::High);
  }

  // Null if the element of that name is not an InputField.
  InputField* Field(char const* name) const { return qobject_cast<InputField*>(Named(m_Page, name)); }
  static QString Text(InputField const* field) { return field->StringValue(); }

  // Sends the click to the window and not to the item, so an element that lies above it gets the
  // click instead.
  void Tap(QQuickItem const* item) {
    QPointF const middle = item->mapToScene(QPointF(item->width() / 2, item->height() / 2));
    for (auto const type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
      QMouseEvent event(type, middle, middle, Qt::LeftButton,
                        type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier);
      QCoreApplication::sendEvent(&m_Window, &event);
    }
  }
  // Calls the keyboard directly, without the window or the focus. What is not one of the three
  // special keys goes to AddDigit unchecked, also a text such as "23".
  static void Press(NumericKeyboard& keyboard, QString const& key) {
    if (key == ".")
      keyboard.Dot();
    else if (key == "±")
      keyboard.Negate();
    else if (key == "<")
      keyboard.Erase();
    else
      keyboard.AddDigit(key);
  }
  // On the keypad, once it has slid in.
  void TapKey(QString const& text) {
    QQuickItem* const sidebar = Named(m_Page, "sidebar");
    // A tap on a key that is still moving would miss it.
    WaitUntil([&] { return sidebar->x() <= m_Window.width() - sidebar->width(); }, "the keypad");
    auto const keys = VisualTree::FindChildren(sidebar, [&](QQuickItem* item) {
      return item->isVisible() && item->inherits("QQuickAbstractButton") && item->property("text") == text;
    });
    // Two visible buttons with the same text would make the tap ambiguous. ASSERT leaves only this
    // helper; the calling test goes on.
    ASSERT_EQ(keys.size(), 1) << text.toStdString();
    Tap(keys.front());
  }

  // Declared before the page and so destroyed after it. Some tests destroy the page early with
  // m_Page.reset().
  Dialogs m_Dialogs{m_Frame, m_Lexicon, m_Frames};
  std::unique_ptr<QQuickItem> m_Page = Show(R"(import Orvo.Dialogs
      Item { width: 1280; height: 800
      InputField { objectName: "offset"; negatable: true; classification: Enum.Classification.Small }
      InputField { objectName: "diameter"; y: 100 }
      InputField { objectName: "bolts"; y: 200; quantity: Enum.Quantity.Number; keyboardType: InputFieldBase.Bolt }
      PopupView { InputField { objectName: "limit"; y: 300 } InputField { objectName: "name"; y: 400 } }
      Item { objectName: "more"; Focus.group: "more"; Focus.responder: ContentResponder {} }
      property var responders: ({ next: next, close: close })
      NumericKeyboardResponder { id: next; buttons: [ButtonInfo { text: "On"; bindToKey: "Return"; onClicked: FocusManager.Next() }] }
      NumericKeyboardResponder { id: close; buttons: [ButtonInfo { text: "Shut"; onClicked: Gui.CloseSidebar(Gui.Right) }] }
      Sidebar { objectName: "sidebar"; vm: Gui.RightSideVM } })");
};

TEST_F(InputFieldTest, IsFilledInWithTheKeypadWhichGoesOnToTheNextField) {
  // An old value, so that the 7 typed further down shows that it replaces 45 and does not make
  // 457.
  Field("diameter")->SetRealValue(45);
  Tap(Field("offset"));
  ASSERT_TRUE(m_Frame.Root.RightSideVM().IsOpen());
  EXPECT_TRUE(Field("offset")->HasKeyboardFocus());
  for (char const* const key : {"±", "0", ".", "2"}) TapKey(key);
  EXPECT_EQ(Text(Field("offset")), "-0.2");
  EXPECT_EQ(Field("offset")->RealValue(), -0.2);

  m_Units.SetCurrentUnitSystem(UnitSystem::Imperial);
  // -0.2 mm are -0.00787 inches; the field shows thousandths of an inch with one decimal, hence
  // -7.9. The stored value stays in millimetres and does not pick up the rounding.
  EXPECT_EQ(Text(Field("offset")), "-7.9");
  EXPECT_EQ(Field("offset")->RealValue(), -0.2);
  m_Units.SetCurrentUnitSystem(UnitSystem::Metric);

  // Goes on in the order of the page: offset, diameter, bolts. The last one has "Done" in place of
  // "Next"; the fields in the popup view do not count.
  TapKey("Next");
  EXPECT_FALSE(Field("offset")->HasKeyboardFocus());
  Tap(Field("diameter"));  // a habit: the keypad is there already
  TapKey("7");
  EXPECT_EQ(Field("diameter")->RealValue(), 7);
  TapKey("Next");
  TapKey("8");
  EXPECT_EQ(Field("bolts")->RealValue(), 8);
  TapKey("Done");
  EXPECT_FALSE(m_Frame.Root.RightSideVM().IsOpen());

  // The same field again.
  Tap(Field("bolts"));
  EXPECT_TRUE(m_Frame.Root.RightSideVM().IsOpen());
  // Destroying the page while its field is being filled in has to close the keypad as well.
  m_Page.reset();
  EXPECT_FALSE(m_Frame.Root.RightSideVM().IsOpen());
}

TEST_F(InputFieldTest, IsFilledInWithAKeyboardToo) {
  auto const type = [this](QEvent::Type event, int key) {
    QKeyEvent typed(event, key, Qt::NoModifier);
    QCoreApplication::sendEvent(&m_Window, &typed);
  };
  Tap(Field("offset"));
  TapKey("7");  // the keypad has slid in
  // The next digit is pressed before the last one is released.
  type(QEvent::KeyPress, Qt::Key_1);
  // The comma key writes the decimal point, so 7, 1, comma and 5 give "71.5" although the keys
  // overlap.
  type(QEvent::KeyPress, Qt::Key_Comma);
  type(QEvent::KeyRelease, Qt::Key_1);
  type(QEvent::KeyPress, Qt::Key_5);
  type(QEvent::KeyRelease, Qt::Key_Comma);
  type(QEvent::KeyRelease, Qt::Key_5);
  EXPECT_EQ(Text(Field("offset")), "71.5");
  constexpr int ArabicPoint = 0x66B;
  // From "71.5", two erasures leave "71", the Arabic sign adds the point again, and the minus goes
  // to the front though it is typed last.
  for (int const key : {int(Qt::Key_Backspace), int(Qt::Key_Backspace), ArabicPoint, int(Qt::Key_Minus)}) {
    type(QEvent::KeyPress, key);
    type(QEvent::KeyRelease, key);
  }
  EXPECT_EQ(Text(Field("offset")), "-71.");
}

// In a field without decimals the point writes nothing, but the digits after it must be dropped:
// 200.5 has to become 200 and not 2005.
TEST_F(InputFieldTest, ThePointEndsAWholeNumber) {
  auto const type = [this](std::initializer_list<int> keys) {
    for (int const key : keys) {
      for (auto const event : {QEvent::KeyPress, QEvent::KeyRelease}) {
        QKeyEvent typed(event, key, Qt::NoModifier);
        QCoreApplication::sendEvent(&m_Window, &typed);
      }
    }
  };
  InputField* const distance = Field("diameter");
  distance->setProperty("negatable", true);
  distance->setProperty("classification", QVariant::fromValue(Classification::Medium));
  // Without this, the test would only check an ordinary decimal number.
  ASSERT_FALSE(distance->DecimalMark());
  Tap(distance);
  TapKey("2");  // the keypad has slid in
  type({Qt::Key_0, Qt::Key_0, Qt::Key_Period, Qt::Key_5});
  EXPECT_EQ(distance->RealValue(), 200);
  // A minus changes the sign but does not reopen the number: 7 and 5 are still dropped.
  type({Qt::Key_Minus, Qt::Key_7, Qt::Key_Comma, Qt::Key_5});
  EXPECT_EQ(distance->RealValue(), -200);
  // Backspace takes back the unseen point first and no digit, so the 5 counts again and -200
  // becomes -2005.
  type({Qt::Key_Backspace, Qt::Key_5});
  EXPECT_EQ(distance->RealValue(), -2005) << "the point was erased";
  type({Qt::Key_Comma});
  // A value from the page ends the dropping too, and the next digit replaces it: 4 and 0 give 40,
  // then the comma ends the number again.
  distance->SetRealValue(30);  // by the page
  type({Qt::Key_4, Qt::Key_0, Qt::Key_Comma, Qt::Key_5});
  EXPECT_EQ(distance->RealValue(), 40);

  // The ended number belongs to the field that is left: the next field takes its decimals, and on
  // coming back digits count again.
  m_Frame.Focus.SetCurrentFocus(Field("offset"));
  EXPECT_EQ(Text(distance), "40");
  type({Qt::Key_3, Qt::Key_Period, Qt::Key_5});
  EXPECT_EQ(Text(Field("offset")), "3.5");
  m_Frame.Focus.SetCurrentFocus(distance);
  type({Qt::Key_8, Qt::Key_0});
  EXPECT_EQ(Text(distance), "80");
}

TEST_F(InputFieldTest, ReactsToASecondFingerAndScrollsItsPage) {
  QPointingDevice* const screen = QTest::createTouchDevice();
  auto const touch = [&] { return QTest::touchEvent(&m_Window, screen); };
  // The field is at the left and the MouseArea begins at x 300, so the two fingers below touch
  // different elements. In window coordinates the field begins at y 550.
  auto const page = Show(R"(import Orvo.Dialogs
      Flickable { y: 500; width: 600; height: 200; contentHeight: 2000
      MouseArea { x: 300; width: 200; height: 200 }
      InputField { objectName: "width"; y: 50 } })");
  auto const* const field = qobject_cast<InputField*>(Named(page, "width"));
  // The first finger rests on the MouseArea while the second one comes down on the field.
  touch().press(0, {400, 600});
  touch().stationary(0).press(1, {50, 600});
  EXPECT_TRUE(field->HasKeyboardFocus());
  touch().release(0, {400, 600}).release(1, {50, 600});
  // Lets two seconds go by, so that the drag is not taken together with the touch before it.
  for (int i = 0; i < 2; ++i) {
    m_Clock.Advance(1);
    m_Frames.Step();
  }

  touch().press(0, {50, 600});
  // Drags from 600 up to 510 in steps of ten pixels, beginning on the field itself: it must leave
  // the movement to the Flickable.
  for (int y = 590; y > 500; y -= 10) {
    touch().move(0, {50, y});
    bool isDelivered = false;
    QObject const listener;
    // Qt Quick merges touch moves that arrive within one frame, so each step waits for a frame of
    // its own. The listener is destroyed before isDelivered in each round, which ends the
    // connection while its reference is still valid.
    QObject::connect(&m_Window, &QQuickWindow::afterAnimating, &listener, [&] { isDelivered = true; });
    m_Window.update();
    WaitUntil([&] { return isDelivered; }, "the next frame");
  }
  EXPECT_GT(page->property("contentY").toDouble(), 0);
  touch().release(0, {50, 510});
}

// A mouse click is blocked first; then one finger rests on the popup layer while a second one
// touches the page, which must be blocked in the same way.
TEST_F(InputFieldTest, ASecondFingerDoesNotReachThePageBelowAPopup) {
  QPointingDevice* const screen = QTest::createTouchDevice();
  auto const layer = Show("VmLoader { width: 1280; height: 800 }");
  layer->setProperty("vm", QVariant::fromValue<QObject*>(&m_Dialogs.Popups));
  Notes notes;
  m_Dialogs.Popups.Show(notes);
  Tap(Field("offset"));
  EXPECT_FALSE(Field("offset")->HasKeyboardFocus());
  QTest::touchEvent(&m_Window, screen).press(0, {640, 600});
  QTest::touchEvent(&m_Window, screen).stationary(0).press(1, {50, 50});
  EXPECT_FALSE(Field("offset")->HasKeyboardFocus());
  QTest::touchEvent(&m_Window, screen).release(0, {640, 600}).release(1, {50, 50});
}

TEST_F(InputFieldTest, SaysWhichValueIsUsedInPlaceOfTheTypedOne) {
  InputField* const field = Field("diameter");
  // Plays the part of a page that corrects the value while the user is typing.
  QObject::connect(field, &InputField::RealValueChanged, field, [field] {
    if (field->RealValue() > 500) field->SetRealValue(500);
  });
  struct Case {
    char const *Typed, *Used;
  };
  // The text stays as typed and UsedInstead names the value that differs from it: 4999 gives 500.
  // Then "500" is typed, which leaves the value at 500, and yet the hint has to go. A lone minus
  // is no number, so nothing is used in its place.
  for (auto const& [typed, used] : {Case{"49", ""}, {"499", ""}, {"4999", "500"}, {"500", ""}, {"-", ""}}) {
    field->SetStringValue(typed);
    EXPECT_EQ(Text(field), typed);
    EXPECT_EQ(field->UsedInstead(), used) << typed;
  }
}

TEST_F(InputFieldTest, TakesEveryFormOfANumberAndNothingElse) {
  InputField* const field = Field("diameter");
  struct Case {
    char const* Text;
    double Value;
  };
  double const none = UnitText::None;
  // In a whole text the comma groups thousands, so "1,000.5" is 1000.5, while the comma key of a
  // keyboard writes a decimal point. A sign may stand at either end but not at both.
  for (auto const& [text, value] : {Case{"", none},
                                    {"-", none},
                                    {".", none},
                                    {"-.", none},
                                    {"abc", none},
                                    {"1.2.3", none},
                                    {"-5-", none},
                                    {"1e5", none},
                                    {"0.", 0},
                                    {".5", 0.5},
                                    {"5-", -5},
                                    {" +5 ", 5},
                                    {"1,000.5", 1000.5},
                                    {"12.3456", 12.3456}}) {
    // Starts from a valid number, so that a text which is none has to clear the value and cannot
    // just leave the old one.
    field->SetStringValue("1");
    field->SetStringValue(text);
    // None is not a number and so not equal to itself; EXPECT_EQ would fail for it.
    EXPECT_TRUE(IsSameValue(field->RealValue(), value)) << text << " gives " << field->RealValue();
    EXPECT_EQ(Text(field), text);
  }
  field->forceActiveFocus();
  // Leaving the field rounds only its text: 12.3456 is shown as 12.35, and the value keeps its
  // decimals.
  Field("offset")->forceActiveFocus();
  EXPECT_EQ(field->RealValue(), 12.3456);
  EXPECT_EQ(Text(field), "12.35");
  field->forceActiveFocus();
  // A text that gives no number is removed when the field is left.
  field->SetStringValue("-");
  Field("offset")->forceActiveFocus();
  EXPECT_EQ(Text(field), "");
  field->SetRealValue(std::numeric_limits<double>::infinity());
  EXPECT_EQ(Text(field), "") << "there is nothing that could be edited";

  // The keypad goes on writing while another element has the focus.
  NumericKeyboard keyboard;
  keyboard.SetTarget(field);
  keyboard.Negate();
  // Taking the target away tidies the text as leaving the field does, so the lone minus
  // disappears.
  keyboard.SetTarget(nullptr);
  EXPECT_EQ(Text(field), "");
}

TEST_F(InputFieldTest, KeysWriteWhatTheFieldAllows) {
  InputField* const field = Field("offset");  // two decimals
  NumericKeyboard keyboard;
  // Set once and before the texts, so that the keys continue them. Set again after each text, it
  // would let the first digit replace the text, as in TheFirstDigitReplacesTheOldValue.
  keyboard.SetTarget(field);
  struct Case {
    char const *Before, *Key, *After;
  };
  // A leading zero gives way to a digit, but not after a minus: "0" and 5 give "5", "-0" and 5
  // give "-05". A second point, a third decimal and a key with two digits change nothing.
  for (auto const& [before, key, after] : {Case{"", ".", "0."},
                                           {"-", ".", "-0."},
                                           {"12", ".", "12."},
                                           {"1.5", ".", "1.5"},
                                           {"0", "5", "5"},
                                           {"0", ".", "0."},
                                           {"-0", "5", "-05"},
                                           {"1.2", "3", "1.23"},
                                           {"1.23", "4", "1.23"},
                                           {"1.23", "±", "-1.23"},
                                           {"-1.23", "±", "1.23"},
                                           {"", "±", "-"},
                                           {"12", "<", "1"},
                                           {"", "<", ""},
                                           {"1", "23", "1"}}) {
    field->SetStringValue(before);
    Press(keyboard, key);
    EXPECT_EQ(Text(field), after) << before << " then " << key;
  }
}

// They may belong to an access code, and logs are sent.
TEST_F(InputFieldTest, TheLogHasNoDigits) {
  // The level is shared by the whole program, so it is put back before the checks.
  LogLevel const usual = Log::MinLogLevel();
  Log::SetMinLogLevel(LogLevel::Debug);
  // Drops the earlier lines, which may contain these digits for other reasons.
  Log::ResetLog();
  NumericKeyboard keyboard;
  keyboard.SetTarget(Field("offset"));
  for (char const* const key : {"4", "7"}) keyboard.AddDigit(key);
  Log::SetMinLogLevel(usual);
  auto const lines = Log::GetLog(LogLevel::Debug);
  // An empty log would pass the check below without proving anything.
  EXPECT_FALSE(lines.empty());
  static QRegularExpression const digit("[47]");
  for (LogLine const& line : lines) EXPECT_FALSE(line.Text.contains(digit)) << line.Text.toStdString();
}

TEST_F(InputFieldTest, TheFirstDigitReplacesTheOldValue) {
  InputField* const field = Field("offset");
  NumericKeyboard keyboard;
  // The text is set before the target, so it counts as an old value. It is read after the target
  // was taken away, as the user sees it in the end.
  auto const press = [&](std::function<void()> const& keys) {
    field->SetStringValue("100");
    keyboard.SetTarget(field);
    keys();
    keyboard.SetTarget(nullptr);
    return Text(field);
  };
  EXPECT_EQ(press([] {}), "100");
  EXPECT_EQ(press([&] { keyboard.AddDigit("8"), keyboard.AddDigit("0"); }), "80");
  // The point begins a new number too and adds its zero: 100 becomes "0." and then "0.5".
  EXPECT_EQ(press([&] { keyboard.Dot(), keyboard.AddDigit("5"); }), "0.5");
  // Erasing means that the user edits the old value: "100" becomes "10", and the 5 is added to it.
  EXPECT_EQ(press([&] { keyboard.Erase(), keyboard.AddDigit("5"); }), "105");
  // A value written meanwhile counts as old again: the 7 replaces the 3, and the 5 continues.
  EXPECT_EQ(press([&] { field->SetRealValue(3), keyboard.AddDigit("7"), keyboard.AddDigit("5"); }), "75");
}

TEST_F(InputFieldTest, AMinusBeforeTheDigitsBeginsANegativeNumber) {
  InputField* const field = Field("offset");  // two decimals
  NumericKeyboard keyboard;
  struct Case {
    char const *Before, *Keys, *After;
  };
  // One minus changes the shown sign at once, but if digits follow, they begin a negative number
  // whatever the old sign was: -5 is shown as 5, and then 12.5 gives -12.5. From the second tap
  // on, the shown sign decides: -100 becomes 100, then -100, and a 5 gives -5. A value from the
  // page makes the keypad forget the minus.
  for (auto const& [before, keys, after] : {Case{"-0.2", "±0.35", "-0.35"},
                                            {"0.12", "±0.08", "-0.08"},
                                            {"-5", "±12.5", "-12.5"},
                                            {"100", "±.5", "-0.5"},
                                            {"0", "±5", "-5"},
                                            {"", "±5", "-5"},
                                            {"", "±±5", "5"},
                                            {"100", "5±", "-5"},
                                            // Without digits, it changes the sign.
                                            {"100", "±", "-100"},
                                            {"-100", "±", "100"},
                                            {"-100", "±±", "-100"},
                                            {"100", "±<", "-10"},
                                            // Who taps it again goes by the sign that is shown.
                                            {"100", "±±5", "5"},
                                            {"100", "±±±5", "-5"},
                                            {"-100", "±±5", "-5"},
                                            {"-100", "±±±5", "5"},
                                            {"-100", "±±±±5", "-5"},
                                            // The page writes another number meanwhile.
                                            {"100", "±=5", "5"},
                                            {"100", "±=±5", "-5"}}) {
    field->SetStringValue(before);
    keyboard.SetTarget(field);
    // The equals sign is no key; it stands for the page that writes 3.
    for (QChar const key : QString(keys)) key == '=' ? field->SetRealValue(3) : Press(keyboard, key);
    EXPECT_EQ(Text(field), after) << before << " then " << keys;
    keyboard.SetTarget(nullptr);
  }
}

TEST_F(InputFieldTest, KeepsToItsLimitsAndToItsModel) {
  Machine machine;
  InputFieldVM diameter;
  InputFieldVM bolts;
  diameter.SetValidMinMaxSpan({{0, 500}});
  // A span without any width is refused.
  EXPECT_THROW(diameter.SetValidMinMaxSpan({{5, 5}}), std::invalid_argument);
  diameter.BindField(machine, "Diameter");
  bolts.BindField(machine, "Bolts");
  Field("diameter")->setProperty("vm", QVariant::fromValue(&diameter));
  EXPECT_EQ(Text(Field("diameter")), "120");

  // Typing goes on beyond the limit; the text follows when the field is left.
  Field("diameter")->forceActiveFocus();
  // The view model limits what the machine gets, while the field leaves the typed text alone.
  Field("diameter")->SetStringValue("5000");
  EXPECT_EQ(machine.Diameter(), 500);
  EXPECT_EQ(Text(Field("diameter")), "5000");
  Field("offset")->forceActiveFocus();
  EXPECT_EQ(Text(Field("diameter")), "500");
  machine.SetDiameter(80);
  EXPECT_EQ(Text(Field("diameter")), "80");
  Field("diameter")->SetStringValue("");
  // An empty field reaches a double as "not a number".
  EXPECT_TRUE(std::isnan(machine.Diameter()));

  bolts.SetRealValue(8.5);
  // The int takes 8 of 8.5. It cannot be empty, so None leaves it at 8 while the view model itself
  // is empty.
  EXPECT_EQ(machine.Bolts(), 8);
  bolts.SetRealValue(UnitText::None);
  EXPECT_EQ(machine.Bolts(), 8);
  EXPECT_TRUE(bolts.IsEmpty());
}

TEST_F(InputFieldTest, APageChoosesTheKeypadsButtonsAndIsNotifiedWhenAFieldIsLeft) {
  Page page;
  // Hands the page its lookup function, so it has to come before the calls of FindResponder below.
  Focus::Of(Named(m_Page, "offset"))->SetFinder(&page);
  InputFieldVM offset;
  InputFieldVM diameter;
  offset.SetResponder(page.FindResponder("next"));
  diameter.SetResponder(page.FindResponder("next"));
  Field("offset")->setProperty("vm", QVariant::fromValue(&offset));
  Field("diameter")->setProperty("vm", QVariant::fromValue(&diameter));
  InputFieldVM const* focused = nullptr;
  auto const focusing = m_Frame.Focus.FocusChanged.Subscribe(
      [&](auto& args) { focused = VisualTree::DataContext<InputFieldVM>(args.NewFocus); });
  QString left;
  // Notes who has the focus at the moment of closing: the field must still have it then, so that a
  // page can tell which one was left.
  auto const closing = m_Frame.Root.RightSideVM().OnClose.Subscribe(
      [&] { left = m_Frame.Focus.CurrentFocus() ? m_Frame.Focus.CurrentFocus()->objectName() : "none"; });

  Tap(Field("offset"));
  EXPECT_EQ(focused, &offset);
  TapKey("4");
  for (auto const type : {QEvent::KeyPress, QEvent::KeyRelease}) {
    // Return presses "On", which the responder binds to that key, and its handler moves the focus
    // to the next field.
    QKeyEvent key(type, Qt::Key_Return, Qt::NoModifier);
    QCoreApplication::sendEvent(&m_Window, &key);
  }
  EXPECT_EQ(focused, &diameter);
  // The last distance is being entered: nothing comes next.
  diameter.SetResponder(page.FindResponder("close"));
  // The keypad is open already, so this finds its button only if the new responder takes effect at
  // once.
  TapKey("Shut");
  EXPECT_EQ(left, "diameter");
  EXPECT_EQ(m_Frame.Focus.CurrentFocus(), nullptr);
}

// The main menu can finish the measurement while a keypad is open.
TEST_F(InputFieldTest, ADisabledFieldTakesNoKeys) {
  // One kind of key for each field: the sign, a digit, and a key of the bolt keypad.
  for (auto const& [name, key] : {std::pair("offset", "±"), {"diameter", "7"}, {"bolts", "4"}}) {
    Field(name)->SetRealValue(6);
    Tap(Field(name));
    // Disabled only after the tap, since the keypad has to be open and its keys still tappable.
    Field(name)->setEnabled(false);
    TapKey(key);
    EXPECT_EQ(Text(Field(name)), "6") << name;
  }
}

TEST_F(InputFieldTest, TheKeypadForgetsTheButtonsOfADestroyedPage) {
  QVariantMap const responders = m_Page->property("responders").toMap();
  // These buttons are objects of the page and are destroyed with it, so the keypad, which lives
  // on, must not keep them.
  Focus::Of(Field("offset"))->SetResponder(responders["next"].value<QObject*>());
  Tap(Field("offset"));
  auto const* const keyboard = qobject_cast<KeyboardBase*>(m_Frame.Root.RightSideVM().ContentModel());
  ASSERT_EQ(keyboard->Buttons().size(), 1);
  NumericKeyboard keeping;
  // The counterpart: with persistButtons, a keypad keeps its own buttons although its target is
  // destroyed.
  keeping.setProperty("persistButtons", true);
  keeping.SetButtons({"Shut"});
  keeping.SetTarget(Field("diameter"));
  m_Page.reset();
  EXPECT_TRUE(keyboard->Buttons().isEmpty());
  EXPECT_EQ(keeping.Buttons().size(), 1);
}

TEST_F(InputFieldTest, TheSidebarOpensAgainFromTheSameElement) {
  // The second round works only if closing the sidebar also releases the focus; otherwise the
  // element would have it already and nothing would change.
  for (int i = 0; i < 2; ++i) {
    Named(m_Page, "more")->forceActiveFocus();
    EXPECT_TRUE(m_Frame.Root.RightSideVM().IsOpen());
    m_Frame.Root.CloseSidebar(LayoutRootViewModel::Right);
  }
}

TEST_F(InputFieldTest, TheKeypadOfAFieldInAPopupIsInFrontOfItAndClosesWithIt) {
  SidebarVM const& sidebar = m_Frame.Root.RightSideVM();
  Notes notes;
  m_Dialogs.Popups.Show(notes);
  Tap(Field("limit"));
  EXPECT_TRUE(sidebar.IsOpen() && sidebar.IsOverPopups());
  // From "limit" to "name" and back again: the order of the fields is a circle within the popup.
  m_Frame.Focus.Next();
  m_Frame.Focus.Next();
  EXPECT_EQ(m_Frame.Focus.CurrentFocus(), Field("limit")) << "the page below has fields too";
  notes.RequestClose();
  EXPECT_FALSE(sidebar.IsOpen());
  Tap(Field("offset"));
  EXPECT_TRUE(sidebar.IsOpen());
  // The keypad must not stay in front of popups after it was opened for one.
  EXPECT_FALSE(sidebar.IsOverPopups());
}

}  // namespace
}  // namespace Kavrel::Orvo

#include "InputFieldTest.moc"
#include "testing/WaitUntil.h"
