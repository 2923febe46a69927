#include "gui/framework/focus/FocusManager.h"

#include "gui/framework/tests/FrameFixture.h"

namespace Kavrel::Orvo {
namespace {

class Responder : public QObject, public IFocusResponder {
 public:
  explicit Responder(QStringList& log) : m_Log(log) {}
  void OnGotFocus(FocusChangedEventArgs const& args) override { m_Log << args.NewFocus->objectName() + " got it"; }
  void OnLostFocus(FocusChangedEventArgs const& args) override {
    m_Log << args.PreviousFocus->objectName() + " lost it";
  }

 private:
  QStringList& m_Log;
};

class Finder : public QObject, public IFocusFinder {
 public:
  // As pages do, which hand the responder to their fields.
  void SetFindResponder(Find find) override {
    FindResponder = std::move(find);
    Close = FindResponder("close");
  }
  Find FindResponder;
  QObject* Close = nullptr;
};

class FocusManagerTest : public FrameFixture {
 protected:
  QString Current() const {
    QQuickItem const* const focus = m_Frame.Focus.CurrentFocus();
    return focus ? focus->objectName() : "none";
  }
  QStringList Walk(int steps) {
    QStringList names;
    for (int i = 0; i < steps; ++i) {
      m_Frame.Focus.Next();
      names << Current();
    }
    return names;
  }

  std::unique_ptr<QQuickItem> m_Fields = Show(R"(Item {
      Item { objectName: "last"; Focus.group: "a"; Focus.priority: 9 }
      Item { Focus.priority: 1; Item { objectName: "first"; Focus.group: "a" } }
      Item { objectName: "off"; Focus.group: "a"; Focus.priority: 3; enabled: false }
      Item { objectName: "second"; Focus.group: "a"; Focus.priority: 3 }
      Item { objectName: "third"; Focus.group: "a"; Focus.priority: 3 }
      Item { objectName: "other"; Focus.group: "b" } })");
};

TEST_F(FocusManagerTest, NextGoesRoundTheGroupOfTheTappedField) {
  Named(m_Fields, "third")->forceActiveFocus();
  EXPECT_EQ(m_Frame.Focus.CurrentFocusGroup(), "a");
  EXPECT_EQ(Walk(4), QStringList({"last", "first", "second", "third"}));
  m_Frame.Focus.Next([](QQuickItem const*) { return false; });
  EXPECT_EQ(Current(), "third");

  Named(m_Fields, "other")->forceActiveFocus();
  EXPECT_EQ(Walk(2), QStringList({"other", "other"}));
}

TEST_F(FocusManagerTest, NotifiesRespondersOnceAndInOrder) {
  QStringList log;
  Responder responder(log);
  for (char const* const name : {"first", "second"}) Focus::Of(Named(m_Fields, name))->SetResponder(&responder);
  auto const observer =
      m_Frame.Focus.FocusChanged.Subscribe([&](FocusChangedEventArgs const&) { log << "change to " + Current(); });

  m_Frame.Focus.SetCurrentFocus(Named(m_Fields, "first"));
  m_Frame.Focus.SetCurrentFocus(Named(m_Fields, "first"));
  m_Frame.Focus.SetCurrentFocus(Named(m_Fields, "second"));
  EXPECT_TRUE(Focus::Of(Named(m_Fields, "second"))->HasFocus());
  m_Frame.Focus.ClearAll();

  EXPECT_EQ(log, QStringList({"change to first", "first got it", "change to second", "first lost it", "second got it",
                              "change to none", "second lost it"}));
  EXPECT_EQ(m_Frame.Focus.PreviousFocus(), nullptr);
}

TEST_F(FocusManagerTest, ADestroyedFieldLosesTheFocus) {
  Named(m_Fields, "second")->forceActiveFocus();
  delete Named(m_Fields, "second");
  EXPECT_EQ(Current(), "none");
  Named(m_Fields, "first")->forceActiveFocus();
  EXPECT_EQ(Walk(2), QStringList({"third", "last"}));

  m_Frame.Focus.FocusGroups()["a"] << Named(m_Fields, "other");
  delete Named(m_Fields, "other");
  EXPECT_EQ(m_Frame.Focus.FocusGroups()["a"].size(), 4) << "it leaves every group that it was joined to";
  m_Fields.reset();
  EXPECT_EQ(Current(), "none");
}

TEST_F(FocusManagerTest, GivesTheFocusToADefaultWhenItAppears) {
  auto const page = Make(R"(Item { objectName: "default"; Focus.isDefault: true })");
  EXPECT_EQ(Current(), "none");
  page->setParentItem(m_Window.contentItem());
  EXPECT_EQ(Current(), "default");
}

TEST_F(FocusManagerTest, APageFindsTheRespondersThatItsViewDeclares) {
  QStringList log;
  Responder responder(log);
  auto const page = Make(R"(Item { property var responders: ({}); Item { objectName: "inner"; Focus.group: "c" } })");
  Finder finder;
  Focus::Of(Named(page, "inner"))->SetFinder(&finder);
  page->setProperty("responders", QVariantMap{{"close", QVariant::fromValue<QObject*>(&responder)}});
  page->setParentItem(m_Window.contentItem());
  EXPECT_EQ(finder.Close, &responder);
  EXPECT_EQ(finder.FindResponder("open"), nullptr);
}

}  // namespace
}  // namespace Kavrel::Orvo
