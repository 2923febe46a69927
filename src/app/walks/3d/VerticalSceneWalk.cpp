#include "app/walks/ShaftWalk.h"
#include "programs/shaft/scene/ShaftSceneFSM.h"
#include "scene/Scene.h"

namespace Kavrel::Orvo::Shaft {
namespace {

class VerticalSceneWalk : public ShaftWalk {
 protected:
  Scene const& Main() { return *Program().Scene->Main(); }
  void Picture(QString const& name) {
    App.Run(1);
    App.Picture("vertical-scene-" + name);
  }
};

TEST_F(VerticalSceneWalk, FromTheFlangeToTheGhostAndBack) {
  Start(ProgramType::Vertical);
  SetDistances();
  Data().SetFlangeDiameter(500);
  Picture("prepare");
  for (QString const key : {"Bolts", "FlangeDiameter", "0-S-M", "0-S-C", "0-RPM"})
    EXPECT_TRUE(App.Element("root/input/" + key).isVisible()) << key.toStdString();
  App.Tap("root/input/Bolts");
  App.TapText("8");
  Picture("bolts");
  EXPECT_EQ(Main().Shown("Flange")->Count, 8);
  App.TapText("Done");
  App.Run(1);
  App.Tap("prepare/menu1");
  Picture("menu");
  Program().SendEvent(ShaftFSMEvent::CloseVeruMenus);
  App.Run(1);

  Program().SendEvent(ShaftFSMEvent::Measure);  // a tap could hit the sidebar, which slides out in real time
  ConnectUnits();
  TakePoint(90);
  Picture("measure");
  EXPECT_FLOAT_EQ(Main().Shown("Motor")->Alpha, 0.1f);
  TakePoint(0);
  TakePoint(-90);
  Go(ShaftFSMEvent::Adjust);
  Picture("adjust");
  EXPECT_NE(Program().Scene->Vertical()->Shown("Motor")->Place, Pose());
  Go(ShaftFSMEvent::Prepare);
  App.Run(0.1);
  EXPECT_EQ(Main().Shown("Motor")->Alpha, 1);
}

}  // namespace
}  // namespace Kavrel::Orvo::Shaft
