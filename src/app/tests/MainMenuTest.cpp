#include "app/tests/AppWindow.h"
#include "gui/dialogs/input/GenericNumericInput.h"
#include "gui/dialogs/popups/Dialog.h"
#include "programs/framework/tests/EmptyProgram.h"
#include "programs/menu/MainMenuViewModel.h"

namespace Kavrel::Orvo {
namespace {

class MainMenuTest : public testing::Test {
 protected:
  MainMenuTest() {
    Programs.Add<EmptyProgram>(ProgramType::Values);
    Programs.LoadProgram(ProgramType::MainMenu);
  }

  Menu::MainMenuViewModel& Menu() { return dynamic_cast<Menu::MainMenuViewModel&>(*Programs.Running()); }
  QString WaitForProgram() {
    App.Until([&] { return dynamic_cast<EmptyProgram*>(Programs.Running()); }, "the program");
    return Sessions.CurrentSession()->MeasurementId();
  }
  // With a change, since a program that was only opened leaves no measurement behind.
  void GoHome() {
    Sessions.CurrentSession()->SetNotes("The bearing is warm");
    dynamic_cast<EmptyProgram&>(*Programs.Running()).HomeCommand()->Execute();
    App.Element("mainmenu/values");
  }
  Dialog& Alert() {
    App.Run(0.5);
    return dynamic_cast<Dialog&>(*App.Application.Dialogs.Popups.List().back()->Content());
  }

  QTemporaryDir Folder;
  AppWindow App{Folder.path()};
  ProgramHost& Programs = App.Application.Programs;
  SessionManager& Sessions = App.Application.Sessions;
};

TEST_F(MainMenuTest, AProgramGoesOnWithItsUnfinishedMeasurementOrStartsANewOne) {
  App.Picture("menu");
  App.Tap("mainmenu/values");
  QString const first = WaitForProgram();
  EXPECT_EQ(App.Application.DeviceManager.ActiveProgram->ProgramName, "ValuesProgram");
  EXPECT_EQ(App.Application.Frame.Root.Title(), "Values");
  App.Picture("program");
  GoHome();
  EXPECT_EQ(App.Application.Frame.Root.Title(), "");

  App.Tap("mainmenu/values");
  App.Picture("continue");
  App.Tap("root/continue");
  EXPECT_EQ(WaitForProgram(), first);
  GoHome();

  // Without an answer all stays as it was.
  App.Tap("mainmenu/values");
  App.Run(0.5);
  App.Application.Dialogs.Popups.CloseAll();
  App.Run(0.5);
  EXPECT_EQ(Menu().StateMachine().Current(), Menu::MainMenuFSMState::Idle);

  App.Tap("mainmenu/values");
  App.Tap("root/new");
  EXPECT_NE(WaitForProgram(), first);
}

// Some tiles are at the position of the dialog button that deletes the last measurement.
TEST_F(MainMenuTest, ADoubleTapOnATileAnswersNoQuestion) {
  Programs.Add<EmptyProgram>(ProgramType::Twist);
  Programs.LoadProgram(ProgramType::MainMenu);
  App.Tap("mainmenu/twist");
  QString const first = WaitForProgram();
  GoHome();

  QQuickItem const& tile = App.Element("mainmenu/twist");
  QPointF const place = tile.mapToScene(QPointF(tile.width() / 2, tile.height() - 20));
  for (int i = 0; i < 2; ++i) {
    App.TapAt(place);
    App.Run(0.15);
  }
  App.Tap("root/continue");
  EXPECT_EQ(WaitForProgram(), first);
}

TEST_F(MainMenuTest, AGroupHasTheScreenToItself) {
  Programs.Add<EmptyProgram>(ProgramType::Train);
  Programs.LoadProgram(ProgramType::MainMenu);
  App.Tap("mainmenu/shaftgroup");
  App.Picture("group");
  App.Tap("mainmenu/train");
  WaitForProgram();
  EXPECT_EQ(Sessions.CurrentSession()->ProgramType(), ProgramType::Train);
}

TEST_F(MainMenuTest, SettingsOpenAtTheirPlace) {
  Sessions.SetIsDeveloperMode(true);  // to everybody else, simulated networks would be a success that never happened
  App.Settle();
  App.Tap("mainmenu/wifi");
  App.Picture("settings");
  auto const& settings = dynamic_cast<SidebarMenuVM&>(*App.Application.Frame.Root.LeftSideVM().ContentModel());
  EXPECT_EQ(settings.ItemContainer.MenuItem()->Title(), "Settings_WiFi");
  const_cast<SidebarMenuVM&>(settings).CloseCommand()->Execute();
  EXPECT_EQ(Menu().StateMachine().Current(), Menu::MainMenuFSMState::Idle);
  EXPECT_FALSE(App.Application.Frame.Root.SidebarOverlayIsVisible());
}

TEST_F(MainMenuTest, FiveQuickTapsAndACodeOpenTheHiddenModes) {
  auto const tap = [&](int count) {
    for (int i = 0; i < count; ++i) App.Tap("mainmenu/title");
  };
  auto const enter = [&](int code) {
    tap(5);
    App.Run(0.5);
    auto& input = dynamic_cast<GenericNumericInput&>(*App.Application.Dialogs.Popups.List().back()->Content());
    input.SubmitCommand()->Execute(code);
    App.Run(1);
  };
  tap(4);
  App.Run(1);
  tap(1);
  EXPECT_TRUE(App.Application.Dialogs.Popups.List().empty());
  App.Run(1);

  enter(0);  // no code is set
  EXPECT_EQ(Menu().Modes(), QStringList());
  App.Application.Config.SaveConfig("menu.developer_code", "4711");
  enter(4712);
  EXPECT_EQ(Menu().Modes(), QStringList());
  enter(4711);
  EXPECT_EQ(Menu().Modes(), QStringList("MainMenu_Mode_Developer"));
  EXPECT_FALSE(App.Application.Config.LoadConfig("menu.developer_code").contains("4711"));
  App.Picture("developer-mode");
  App.Tap("mainmenu/settings");
  App.Run(1);
  App.Tap("root/leftsidebar/dev");
  App.TapText("Try out units");
  App.Picture("developer-page");
  App.Application.Dialogs.Popups.CloseAll();
  dynamic_cast<SidebarMenuVM&>(*App.Application.Frame.Root.LeftSideVM().ContentModel()).CloseCommand()->Execute();
  App.Run(1);
  tap(5);
  EXPECT_EQ(Menu().Modes(), QStringList());
}

}  // namespace
}  // namespace Kavrel::Orvo
