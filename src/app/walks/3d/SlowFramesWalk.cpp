#include <QThread>

#include "app/tests/AppWindow.h"
#include "programs/values/ValuesProgram.h"

namespace Kavrel::Orvo {
namespace {

// On Wayland, each frame of a hidden window can take a second.
class SlowFramesWalk : public testing::Test {
 protected:
  void HideWindow() {
    QObject::connect(
        App.Window, &QQuickWindow::afterRendering, App.Window, [] { QThread::sleep(1); }, Qt::DirectConnection);
    App.Run(0.1);
  }

  QTemporaryDir Folder;
  AppWindow App{Folder.path()};
};

TEST_F(SlowFramesWalk, ValuesAreRecordedWhileTheWindowIsHidden) {
  App.Tap("mainmenu/values");
  App.Tap("values/placeA/11111");
  App.Tap("values/removeB");
  App.Tap("values/measure");
  App.TapText("Automatic");
  auto const& program = dynamic_cast<Values::ValuesProgram&>(*App.Application.Programs.Running());
  App.Until([&] { return program.Logic.CanAutoRecordValue(); }, "the unit");
  HideWindow();
  App.TapText("Start");

  // The application's clock keeps pace with the real one, also when a frame holds it up.
  constexpr double Seconds = 10;
  double const start = App.DeviceTime.Seconds();
  for (double time = 0; time < Seconds;) {
    double const now = App.DeviceTime.Seconds() - start;
    App.FrameTime.Advance(now - std::exchange(time, now));
    App.Frames.Step();
    QCoreApplication::processEvents();
    QThread::msleep(5);
  }
  EXPECT_GT(program.DataModel.SavedValues().size(), Seconds / 2);  // a busy machine may miss some
}

TEST_F(SlowFramesWalk, TwoTapsAtOnePlaceOpenTheFirstProgramOfAGroup) {
  QQuickItem const& tile = App.Element("mainmenu/shaftgroup");
  QPointF const place = tile.mapToScene(QPointF(tile.width() / 2, tile.height() / 2));
  HideWindow();
  for (int tap = 0; tap < 2; ++tap) App.TapAt(place);
  App.Until([&] { return App.Application.Sessions.CurrentSession(); }, "the program");
  EXPECT_EQ(App.Application.Sessions.CurrentSession()->ProgramType(), ProgramType::Shaft);
}

}  // namespace
}  // namespace Kavrel::Orvo
