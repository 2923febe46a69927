#include "gui/dialogs/messages/MessageAreaVM.h"

#include <gtest/gtest.h>

namespace Kavrel::Orvo {
namespace {

class MessagePage : public ViewModelBase, public IMessager {
  Q_OBJECT
  NOTIFIED(QString, Message)
  NOTIFIED(bool, IsBusy)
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
  EXPECT_EQ(area.Message(), "Loosen bolt 1");

  page->SetMessage("Tighten bolt 1");
  area.Hide();
  page->SetIsBusy(true);
  EXPECT_FALSE(area.ShowMessageArea());
  page->SetMessage("Tighten bolt 2");
  EXPECT_TRUE(area.ShowMessageArea());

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

}  // namespace
}  // namespace Kavrel::Orvo

#include "MessageAreaTest.moc"
