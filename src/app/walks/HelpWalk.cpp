#include "app/walks/HelpSteps.h"
#include "app/walks/ShaftWalk.h"

namespace Kavrel::Orvo::Shaft {

// The help button opens the manual at the section for the page that is shown.
class HelpWalk : public ShaftWalk {
 protected:
  std::string After(QString const& path) {
    App.Tap(path);
    return Section();
  }
  std::string At(QString const& step) {
    App.TapText(step);
    return Section();
  }
  std::string Section() {
    App.Run(0.5);
    return HelpSection(App);
  }
};

TEST_F(HelpWalk, ShaftAndSoftFoot) {
  Start();
  SetDistances();
  EXPECT_EQ(Section(), "Shaft alignment: Prepare");
  App.Tap("prepare/menu2");
  EXPECT_EQ(At("Thermal compensation"), "Shaft alignment: Thermal compensation");
  App.Tap("thermal/back");
  App.Tap("prepare/menu2");
  EXPECT_EQ(At("Machine type"), "Shaft alignment: Machine type");
  EXPECT_EQ(After("machine/back"), "Shaft alignment: Prepare");

  App.Tap("prepare/next");
  ConnectUnits();
  EXPECT_EQ(After("measure/method/MultiPoint"), "Shaft alignment: Measure with Multipoint");
  EXPECT_EQ(After("measure/softfoot"), "Soft foot: Soft foot");
  EXPECT_EQ(After("softfoot/back"), "Shaft alignment: Measure with Multipoint");
  Measure();
  EXPECT_EQ(Section(), "Shaft alignment: Measure with 9-12-3");

  EXPECT_EQ(After("measure/result"), "Shaft alignment: The result");
  EXPECT_EQ(After("result/table"), "Shaft alignment: The table of measurements");
  EXPECT_EQ(After("result/machines"), "Shaft alignment: The result");
  EXPECT_EQ(After("result/next"), "Shaft alignment: Adjust");
  EXPECT_EQ(After("adjust/guide"), "Shaft alignment: Adjustment guide");
  EXPECT_EQ(After("guide/back"), "Shaft alignment: Adjust");
  EXPECT_EQ(At("Report"), "Shaft alignment: Report");
}

TEST_F(HelpWalk, VerticalShaft) {
  Start(ProgramType::Vertical);
  SetDistances();
  Data().SetFlangeDiameter(500);
  EXPECT_EQ(Section(), "Trains, vertical and cardan: Vertical: prepare");
  EXPECT_EQ(After("prepare/next"), "Trains, vertical and cardan: Vertical: measure");
  ConnectUnits();
  Measure();
  EXPECT_EQ(After("measure/result"), "Trains, vertical and cardan: Vertical: result and adjustment");
  App.Tap("result/next");
  EXPECT_EQ(After("adjust/shimsfirst"), "Trains, vertical and cardan: Vertical: shims");
}

TEST_F(HelpWalk, Values) {
  EXPECT_EQ(After("mainmenu/values"), "Values: Choose units");
  App.Tap("values/placeA/11111");
  EXPECT_EQ(At("Measure"), "Values: Measure");
  EXPECT_EQ(At("Result"), "Values: Result");
  EXPECT_EQ(At("Report"), "Values: Report");
}

TEST_F(HelpWalk, Vibration) {
  EXPECT_EQ(After("mainmenu/vib"), "Vibration: Measure");
  EXPECT_EQ(At("Report"), "Vibration: Report");
}

}  // namespace Kavrel::Orvo::Shaft
