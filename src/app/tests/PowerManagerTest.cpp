#include "app/PowerManager.h"

#include <gtest/gtest.h>

#include <QKeyEvent>
#include <QTemporaryDir>

#include "app/RootWindow.h"
#include "testing/ScriptedHost.h"

namespace Kavrel::Orvo {
namespace {

struct PowerManagerTest : testing::Test {
  PowerManagerTest() { QDir(Folder.path()).mkpath("Media"); }
  // The titles of the open popups' dialogs; the power menu has none.
  int OpenPopups() const { return static_cast<int>(Popups.List().size()); }
  void Run(double seconds) {
    Time.Advance(seconds);
    Frames.Step();
    Frames.Step();
  }

  QTemporaryDir Folder;
  ManualClock Time;
  FrameLoop Frames{Time};
  ScriptedHost Unit;
  TestLexicon Texts;
  ConfigManager Config{Folder.path()};
  UnitAndResolutionHandler Units;
  SettingsManager Settings{Config, Units, Texts};
  Storage Files{Folder.path(), Settings, Unit};
  PopupStack Popups{Texts, Frames};
  QQuickWindow Window;
  std::optional<ThreadHelper> Background{Frames};
  KeyListener Keys{Unit};
  PowerManager Power{Unit, Keys, Frames, Popups, Files, *Background};
};

TEST_F(PowerManagerTest, WarnsOnceInEachDischarge) {
  struct {
    BatteryCharge Battery;
    int Warnings;
  } const reports[] = {{{10, false}, 0},
                       {{9, false}, 1},
                       {{8, false}, 1},
                       // Charged while the display unit slept, the second time.
                       {{50, true}, 0},
                       {{9, false}, 1},
                       {{40, false}, 0},
                       {{9, false}, 1},
                       {{12, false}, 1}};
  for (auto const& [battery, warnings] : reports) {
    Unit.BatteryChanged(battery);
    EXPECT_EQ(OpenPopups(), warnings) << battery.Percent;
  }
  Popups.CloseAll();
  Run(1);
  Unit.BatteryChanged({3, false});
  EXPECT_EQ(OpenPopups(), 0);
}

TEST_F(PowerManagerTest, TheKeysOfTheDisplayUnitHaveNamesOrNumbers) {
  QList<int> keys;
  Subscription const down = Keys.KeyDown.Subscribe([&](int key) { keys << key; });
  Subscription const up = Keys.KeyUp.Subscribe([&](int key) { keys << -key; });
  for (char const* name : {"escape", "281", "294"}) Unit.KeyDown(name);
  Unit.KeyUp("f13");
  Unit.KeyUp("no key");
  EXPECT_EQ(keys, QList<int>({Qt::Key_Escape, Qt::Key_PageDown, Qt::Key_F13, -Qt::Key_F13}));
}

TEST_F(PowerManagerTest, ThePowerKeyOffersAScreenShotWithoutTheMenu) {
  Unit.KeyDown("f11");
  Unit.KeyDown("F11");
  ASSERT_EQ(OpenPopups(), 1);
  qobject_cast<PowerMenuVM*>(Popups.List().front()->Content())->ScreenShotCommand()->Execute();
  EXPECT_EQ(OpenPopups(), 0);
  Run(1);
  Background.reset();  // waits until the picture is stored
  QStringList const pictures = QDir(Folder.filePath("Media")).entryList({"ScreenShot_*.png"});
  EXPECT_EQ(pictures.size(), 1);
  EXPECT_TRUE(Unit.TakeCalls().contains("AddFile " + Folder.filePath("Media/" + pictures.value(0))));

  QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);  // the menu is gone
  Unit.KeyDown("F11");                                                  // the finger is still on the key
  EXPECT_EQ(OpenPopups(), 0);
  Unit.KeyUp("F11");
  Unit.KeyDown("F11");
  EXPECT_EQ(OpenPopups(), 1);
}

}  // namespace
}  // namespace Kavrel::Orvo
