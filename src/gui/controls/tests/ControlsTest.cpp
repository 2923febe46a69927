#include "gui/controls/buttons/BatteryStatus.h"
#include "gui/controls/buttons/HoldToConfirm.h"
#include "gui/controls/layout/EllipticalPanel.h"
#include "gui/controls/progress/SpinnerBase.h"
#include "gui/framework/tests/FrameFixture.h"

namespace Kavrel::Orvo {
namespace {

TEST(HoldToConfirm, ConfirmsOnceForEachPressThatIsLongEnough) {
  HoldToConfirm hold;
  int confirmations = 0;
  QObject::connect(&hold, &HoldToConfirm::confirmed, [&] { ++confirmations; });
  auto const step = [&](int steps) {
    for (int i = 0; i < steps; ++i) hold.Step();
  };
  step(27);
  EXPECT_NEAR(hold.Progress(), 54, 1e-9);
  EXPECT_NEAR(hold.SegmentedProgress(), 50, 1e-9);
  hold.Release();
  EXPECT_EQ(hold.Progress(), 0);
  step(49);
  EXPECT_EQ(confirmations, 0);
  step(100);
  EXPECT_EQ(confirmations, 1);
  hold.Release();
  hold.setProperty("holdTime", 2);
  step(99);
  EXPECT_EQ(confirmations, 1);
  step(1);
  EXPECT_EQ(confirmations, 2);
}

TEST(BatteryLevel, HasAPictureForEachCharge) {
  struct Case {
    double Percent;
    int State;
  };
  for (auto const& [percent, state] : {Case{-1, 6},
                                       {0, 6},
                                       {0.5, 0},
                                       {16.9, 0},
                                       {17, 1},
                                       {34, 2},
                                       {50, 3},
                                       {67, 4},
                                       {83.9, 4},
                                       {84, 5},
                                       {100, 5},
                                       {100.5, 6},
                                       {std::nan(""), 6}}) {
    EXPECT_EQ(BatteryLevel::StateOf(percent), state) << percent;
  }
}

TEST(Spinner, StepsThroughItsTexts) {
  SpinnerBase spinner;
  auto const value = [&] { return spinner.property("value").toString(); };
  EXPECT_FALSE(spinner.CanGoUp() || spinner.CanGoDown());
  spinner.setProperty("source", QStringList{"one", "three", "seven"});
  spinner.setProperty("value", "none of them");
  EXPECT_EQ(spinner.MaxValue(), "three");
  EXPECT_FALSE(spinner.CanGoDown());
  spinner.Up();
  EXPECT_EQ(value(), "one");
  spinner.Down();
  spinner.Up();
  spinner.Up();
  spinner.Up();
  EXPECT_EQ(value(), "seven");
  EXPECT_FALSE(spinner.CanGoUp());
  spinner.setProperty("wrap", true);
  spinner.Up();
  EXPECT_EQ(value(), "one");
  spinner.Down();
  EXPECT_EQ(value(), "seven");
}

class EllipticalPanelTest : public FrameFixture {
 protected:
  static QString Centres(std::unique_ptr<QQuickItem> const& panel) {
    QStringList centres;
    for (QQuickItem const* const item : panel->childItems()) {
      if (item->width() > 0) centres << QString("%1,%2").arg(item->x() + 10).arg(item->y() + 10);
    }
    return centres.join(' ');
  }
};

TEST_F(EllipticalPanelTest, PutsItsItemsRoundTheClock) {
  auto const panel = Make(R"(import Orvo.Controls
      EllipticalPanel { width: 200; height: 200; Repeater { model: 4; Item { width: 20; height: 20 } } })");
  EXPECT_EQ(Centres(panel), "100,0 200,100 100,200 0,100");
  panel->setProperty("itemAlignment", EllipticalPanel::Outside);
  EXPECT_EQ(Centres(panel), "100,-10 210,100 100,210 -10,100");
  panel->setProperty("itemsFacingCenter", true);
  EXPECT_EQ(panel->childItems().at(1)->rotation(), 90);

  auto const single = Make(R"(import Orvo.Controls
      EllipticalPanel { width: 200; height: 100; Item { width: 20; height: 20; EllipticalPanel.angle: 90 } })");
  EXPECT_EQ(Centres(single), "200,50");
}

}  // namespace
}  // namespace Kavrel::Orvo
