#include <cmath>

#include "gui/framework/display/Converters.h"
#include "gui/framework/display/NumericText.h"
#include "gui/framework/display/TextFlow.h"
#include "gui/framework/display/ValueBoxVM.h"
#include "gui/framework/look/GeometryFactory.h"
#include "gui/framework/tests/FrameFixture.h"

namespace Kavrel::Orvo {
namespace {

TEST(Converters, CompareNumbers) {
  struct Case {
    QVariant Value;
    char const* Condition;
    bool Expected;
  };
  for (auto const& [value, condition, expected] :
       {Case{5, "lt|3", false}, Case{5, "GTE | 5", true}, Case{5, "neq|5", false}, Case{5, "btw1|5|10", false},
        Case{5, "btw2|5|10", true}, Case{10, "btw3|5|10", false}, Case{10.0, "btw4|5|10", true},
        Case{5, "btw4|0", true}, Case{"no number", "lt|3", true}, Case{5, "lt", true}}) {
    EXPECT_EQ(Converters::RelationalOperatorsToBool(value, condition), expected) << condition;
  }
}

TEST(Converters, MakeTextsForViews) {
  EXPECT_EQ(Converters::StringFormat("Offset {0:F2} mm", 1.234), "Offset 1.23 mm");
  EXPECT_EQ(Converters::StringFormat("{0} of {1:F1}", 3, std::nan("")), "3 of ---");
  EXPECT_EQ(Converters::ReverseTextWrapping("ABCDEF", 2), "ABCD\nEF");
  EXPECT_EQ(Converters::ReverseTextWrapping("ABCDEF", 6), "ABCDEF");
}

TEST(Converters, KeepMarkersOnTheirScaleAndInOrder) {
  EXPECT_DOUBLE_EQ(Converters::Move(5, 10, 200), 50);
  EXPECT_DOUBLE_EQ(Converters::Move(-20, 10, 200), -100);
  EXPECT_DOUBLE_EQ(Converters::Move(std::nan(""), 10, 200), 0);
  double last = -101;
  for (double value = -10; value <= 10; value += 0.25) {
    double const offset = Converters::MoveWithHighResolution(value, 10, 200, 1, 0.5);
    EXPECT_GE(offset, last) << value;
    last = offset;
  }
  EXPECT_DOUBLE_EQ(last, 100);
  EXPECT_DOUBLE_EQ(Converters::MoveWithHighResolution(0.5, 10, 200, 1, 0.5), 25);
}

TEST(NumericText, OnlyNumbersHaveATrueMinus) {
  EXPECT_EQ(NumericText::WithMinus("-0.25 / -.5, M-F1, 2026-12-26, ---"),
            QString::fromUtf8("−0.25 / −.5, M-F1, 2026-12-26, ---"));
}

TEST(NumericText, KeepsOnlyNumbers) {
  struct Case {
    char const* Typed;
    bool IsInteger, Negatable;
    char const* Expected;
  };
  for (auto const& [typed, isInteger, negatable, expected] :
       {Case{"12-", false, true, "-12"}, Case{"-12-", false, true, "12"}, Case{"12-", false, false, "12"},
        Case{"-", false, true, "-"}, Case{"-", true, false, ""}, Case{" 1.5 ", false, false, "1.5"},
        Case{"1.5.", false, true, ""}, Case{"1.", true, true, ""}, Case{"1x", false, false, ""},
        Case{"+5-", true, true, ""}}) {
    EXPECT_EQ(NumericText::Prune(typed, isInteger, negatable), expected) << typed;
  }
}

struct TextTest : FrameFixture {};

TEST_F(TextTest, AnInstructionShrinksBeforeItsEndIsCut) {
  auto const text = Show(R"(PlainText {
      width: 364; height: 70; wrapMode: Text.Wrap
      text: "Die Schraube lösen, warten, bis der Wert still steht, sie wieder anziehen und auf Fertig tippen."
  })");
  EXPECT_FALSE(text->property("truncated").toBool());
}

TEST(ValueBoxVM, ReportsWhenItsValueIsAnotherOne) {
  ValueBoxVM box;
  int changes = 0;
  auto const counting = box.SubscribePropertyChanged("Value", [&changes] { ++changes; });
  for (QVariant const& value : {QVariant(std::nan("")), QVariant(std::nan("")), QVariant("Tight"), QVariant("Tight")}) {
    box.SetValue(value);
  }
  EXPECT_EQ(changes, 2);
}

TEST(TextFlowParts, AreWordsAndIcons) {
  auto const split = [](char const* text) {
    QStringList parts;
    for (QVariant const& part : TextFlowParts::Split(text)) {
      QVariantMap const map = part.toMap();
      parts << map.firstKey() + ':' + map.first().toString();
    }
    return parts.join(' ').toStdString();
  };
  EXPECT_EQ(split("Press  <icon=Icon.Ok> to go"), "text:Press icon:Icon.Ok text:to text:go");
  EXPECT_EQ(split("<icon>Icon.Angle.SlopeMinus</icon>X"), "icon:Icon.Angle.SlopeMinus text:X");
  EXPECT_EQ(split("a <bold=x> b < c = d"), "text:a text:b text:c text:= text:d");
  EXPECT_EQ(split("<icon= Icon.Ok>"), "text:icon text:= text:Icon.Ok text:>");
  EXPECT_EQ(split(""), "");
}

TEST(GeometryFactory, CutsAndRoundsTheChosenCorners) {
  EXPECT_EQ(GeometryFactory::CreateKavrelBorderGeometry(300, 200, GeometryFactory::None),
            "M300 0 L300 200 L0 200 L0 0 Z");
  EXPECT_EQ(GeometryFactory::CreateKavrelBorderGeometry(300, 200, GeometryFactory::TopLeft),
            "M300 0 L300 200 L0 200 L0 72.96 L32.576954 16.661959 C32.576954 16.661959 40.654465 0 54.615692 0 Z");
  EXPECT_EQ(GeometryFactory::CreateRoundedBorderGeometry(300, 200, 4, 10, 0, 0, 0),
            "M4 14 A10 10 0 0 1 14 4 L296 4 L296 196 L4 196 Z");
}

using DisplayTest = FrameFixture;

TEST_F(DisplayTest, TextsFollowTheUsersUnits) {
  auto const text = Show(R"(Text { text: Units.Current.Length(25.4, Enum.Classification.Small)
                                      + "|" + Units.Current.Text(NaN, Enum.Quantity.Number, Enum.Classification.Unknown) })");
  QString const metric = text->property("text").toString();
  EXPECT_TRUE(metric.startsWith("25")) << metric.toStdString();
  EXPECT_TRUE(metric.endsWith("|")) << metric.toStdString();
  m_Units.SetCurrentUnitSystem(UnitSystem::Imperial);
  EXPECT_TRUE(text->property("text").toString().startsWith("1")) << text->property("text").toString().toStdString();
}

TEST_F(DisplayTest, AMaskAlsoChecksTheTextThatIsThere) {
  auto const field =
      Show(R"(TextInputField { property string owned: "-12.5"; text: owned; mask: TextInputField.Decimal })");
  auto const text = [&field] { return field->property("text").toString().toStdString(); };
  EXPECT_EQ(text(), "-12.5");
  field->setProperty("owned", "7.5");
  EXPECT_EQ(text(), "7.5") << "it still follows its owner";
  field->setProperty("mask", 1);  // whole numbers
  EXPECT_EQ(text(), "");
  EXPECT_EQ(Show(R"(TextInputField { text: "12 mm"; mask: TextInputField.Decimal })")->property("text"), "");
}

TEST_F(DisplayTest, AKeyPressesTheButtonItIsBoundTo) {
  m_Window.show();
  auto const page = Show(
      R"(Item { id: page; width: 400; height: 200; property int clicks: 0; property bool isHeld: ok.pressed; property int coverTaps: 0
      TextEdit { objectName: "lines" }
      TextInput { objectName: "name" }
      CommandButton { x: 200; text: "5"; ButtonProperties.bindToKey: "5"; onClicked: parent.clicks += 100 }
      CommandButton { id: ok; x: 100; text: "OK"; ButtonProperties.bindToKey: "Return"; onClicked: ++parent.clicks }
      MainAction { y: 100; width: 300; height: 84; onClicked: parent.clicks += 10 }
      Rectangle { id: cover; objectName: "cover"; anchors.fill: ok; visible: false; MouseArea { anchors.fill: parent; onPressed: ++page.coverTaps } }
      MouseArea { anchors.fill: parent; enabled: false } })");
  auto const press = [this](QEvent::Type type, int key) {
    QKeyEvent event(type, key, Qt::NoModifier);
    QCoreApplication::sendEvent(&m_Window, &event);
  };
  press(QEvent::KeyPress, Qt::Key_Return);
  EXPECT_TRUE(page->property("isHeld").toBool());
  press(QEvent::KeyRelease, Qt::Key_Return);
  press(QEvent::KeyPress, Qt::Key_Space);
  press(QEvent::KeyRelease, Qt::Key_Space);
  EXPECT_EQ(page->property("clicks").toInt(), 1);
  press(QEvent::KeyPress, Qt::Key_F12);
  press(QEvent::KeyRelease, Qt::Key_F12);
  EXPECT_EQ(page->property("clicks").toInt(), 11);

  // In a text of several lines, Return begins a new one.
  Named(page, "lines")->forceActiveFocus();
  press(QEvent::KeyPress, Qt::Key_Return);
  press(QEvent::KeyRelease, Qt::Key_Return);
  EXPECT_EQ(Named(page, "lines")->property("text"), "\n");
  Named(page, "lines")->setVisible(false);

  // The text that is being typed takes its characters.
  Named(page, "name")->forceActiveFocus();
  QKeyEvent five(QEvent::KeyPress, Qt::Key_5, Qt::NoModifier, "5");
  QCoreApplication::sendEvent(&m_Window, &five);
  EXPECT_EQ(Named(page, "name")->property("text"), "5");
  EXPECT_EQ(page->property("clicks").toInt(), 11);

  // IBus hands the Return that has ended a word to the field.
  QKeyEvent returnKey(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier);
  QCoreApplication::sendEvent(Named(page, "name"), &returnKey);
  press(QEvent::KeyRelease, Qt::Key_Return);
  EXPECT_EQ(page->property("clicks").toInt(), 12);

  Named(page, "cover")->setVisible(true);
  press(QEvent::KeyPress, Qt::Key_Return);
  press(QEvent::KeyRelease, Qt::Key_Return);
  EXPECT_EQ(page->property("clicks").toInt(), 12);
  EXPECT_EQ(page->property("coverTaps").toInt(), 0);
}

TEST_F(DisplayTest, AButtonAsksItsCommandAgainOnceTypingHasEnded) {
  m_Window.show();
  bool hasName = true;
  int runs = 0;
  DelegateCommand store([&] { ++runs; }, [&] { return hasName; });
  auto const button = Show("CommandButton { width: 200; primary: true }");
  button->setProperty("command", QVariant::fromValue<Command*>(&store));
  for (bool const has : {false, true}) {
    hasName = has;  // as a word that had no letters changes it
    for (auto const type : {QEvent::KeyPress, QEvent::KeyRelease}) {
      QKeyEvent event(type, Qt::Key_Return, Qt::NoModifier);
      QCoreApplication::sendEvent(&m_Window, &event);
    }
    EXPECT_EQ(runs, has ? 1 : 0);
  }
}

}  // namespace
}  // namespace Kavrel::Orvo
