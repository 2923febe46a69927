#include "gui/framework/tests/FrameFixture.h"

namespace Kavrel::Orvo {
namespace {

using LayoutRepeaterTest = FrameFixture;

TEST_F(LayoutRepeaterTest, ALayoutNoLongerArrangesAnItemThatIsAboutToBeDestroyed) {
  auto const row = Show(R"(
    import QtQuick.Layouts
    RowLayout {
      id: row
      property int count: 2
      width: 200; height: 50
      LayoutRepeater {
        model: row.count
        Item { Layout.fillWidth: true }
      }
    })");
  row->ensurePolished();
  QPointer<QQuickItem> const removed = row->childItems().front();
  double const width = removed->width();
  row->setProperty("count", 1);
  QCoreApplication::sendPostedEvents(nullptr, QEvent::MetaCall);
  ASSERT_TRUE(removed);
  row->setWidth(600);
  EXPECT_EQ(removed->width(), width);
}

}  // namespace
}  // namespace Kavrel::Orvo
