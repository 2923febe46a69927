/*
 * Checks that the message area follows the message of one active page at a time, first on the bare
 * view model and then on the loaded QML strip. The view model tests change a page's message and
 * read back whether the area shows and what it says. The strip tests hand the dialogs to the QML
 * engine before they show a snippet, so that the strip and the test work on the same message area.
 */
#include "gui/dialogs/Dialogs.h"
#include "gui/framework/tests/FrameFixture.h"

namespace Kavrel::Orvo {
namespace {

class MessagePage : public ViewModelBase, public IMessager {
  Q_OBJECT
  NOTIFIED(QString, Message)
  NOTIFIED(bool, IsBusy)

 public:
  bool IsMultiline() const override { return IsLong; }
  bool IsLong = false;
};

TEST(MessageArea, FollowsTheMessageOfTheCurrentPage) {
  MessageAreaVM area;
  auto page = std::make_unique<MessagePage>();
  page->SetMessage("Loosen bolt 1");
  area.SetActiveMessager(page.get());
  EXPECT_TRUE(area.ShowMessageArea());
  EXPECT_EQ(area.Message(), "Loosen bolt 1");

  page->SetMessage("");
  EXPECT_FALSE(area.ShowMessageArea());
  // An empty message changes only the visibility; the last text stays in the area.
  EXPECT_EQ(area.Message(), "Loosen bolt 1");

  page->SetMessage("Tighten bolt 1");
  // Hiding lasts until the message itself changes: another property of the page, here IsBusy, must
  // not bring the area back, but a new text does.
  area.Hide();
  page->SetIsBusy(true);
  EXPECT_FALSE(area.ShowMessageArea());
  page->SetMessage("Tighten bolt 2");
  EXPECT_TRUE(area.ShowMessageArea());

  // A page may be destroyed while it is active. The area then hides and drops its pointer, and
  // setting null after that is allowed.
  page.reset();
  EXPECT_FALSE(area.ShowMessageArea());
  EXPECT_EQ(area.ActiveMessager(), nullptr);
  area.SetActiveMessager(nullptr);
}

TEST(MessageArea, IgnoresThePreviousPage) {
  MessageAreaVM area;
  MessagePage first;
  MessagePage second;
  area.SetActiveMessager(&first);
  area.SetActiveMessager(&second);
  first.SetMessage("Old");
  EXPECT_FALSE(area.ShowMessageArea());
  second.SetMessage("New");
  EXPECT_EQ(area.Message(), "New");
}

struct MessageStrip : FrameFixture {
  MessageStrip() { Texts.ProvideTo(m_Engine); }
  Dialogs Texts{m_Frame, m_Lexicon, m_Frames};
};

TEST_F(MessageStrip, LightsUpWithEachSentenceButNotWithEachAngle) {
  MessagePage page;
  page.SetMessage("Turn S and M: S 0.0°, M 9.9°");
  Texts.MessageArea.SetActiveMessager(&page);
  auto const strip = Show("import Orvo.Dialogs\nMessagePlace { width: 800 }");
  auto const parts = strip->findChildren<QObject*>();
  auto const light = std::ranges::find_if(parts, [](auto* part) { return part->inherits("QQuickNumberAnimation"); });
  ASSERT_NE(light, parts.end());
  // Stops the animation first, so that a running one can only come from the new message.
  auto const lightsUpWith = [&](char const* message) {
    (*light)->setProperty("running", false);
    page.SetMessage(message);
    return (*light)->property("running").toBool();
  };
  // Only the angles differ from the message before, 0.0 to 0.1 and 9.9 to −10.2, so it counts as
  // the same sentence. The coupling number is no angle: going from 2 to 3 counts as a new one.
  EXPECT_FALSE(lightsUpWith("Turn S and M: S 0.1°, M \u221210.2°"));
  EXPECT_TRUE(lightsUpWith("Mount both units at coupling 2"));
  EXPECT_TRUE(lightsUpWith("Mount both units at coupling 3"));
  strip->childItems().front()->setProperty("highlightNewMessages", false);
  EXPECT_FALSE(lightsUpWith("Mount both units at coupling 4"));
}

TEST_F(MessageStrip, ALongMessageFitsAndLeavesNoWordAloneInItsLastLine) {
  auto const place = Show("import Orvo.Dialogs\nMessagePlace {}");
  for (bool const isLong : {false, true}) {
    MessagePage page;
    page.IsLong = isLong;
    page.SetMessage("Laser not steady. Tap its warning to go on");
    Texts.MessageArea.SetActiveMessager(&page);
    for (double const width : {350, 400, 430, 800}) {
      place->setWidth(width);
      QQuickItem const& strip = *place->childItems().front();
      QQuickItem const* const label = strip.childItems().back();
      EXPECT_LE(strip.width(), width);
      EXPECT_LE(label->property("contentWidth").toDouble(), label->width());
      int const lines = label->property("lineCount").toInt();
      // Two lines need both a page that allows them and a narrow place: with IsLong, 350, 400 and
      // 430 wrap and 800 does not.
      EXPECT_EQ(lines, isLong && width < 500 ? 2 : 1) << width;
      // The last line has what the first has no space for.
      EXPECT_TRUE(lines == 1 || label->implicitWidth() - label->width() > 100) << width;
    }
  }
}

}  // namespace
}  // namespace Kavrel::Orvo

#include "MessageAreaTest.moc"
