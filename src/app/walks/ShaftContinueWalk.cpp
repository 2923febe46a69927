#include <filesystem>

#include "app/walks/ReportSteps.h"
#include "app/walks/ShaftWalk.h"

namespace Kavrel::Orvo::Shaft {

// A base class, so that the folder outlives the application that uses it.
struct KilledFolders {
  QTemporaryDir Copies;
};

// The application is killed on each page of the shaft program, and the user continues.
class ShaftContinueWalk : protected KilledFolders, public ShaftWalk {
 protected:
  // Copies what a kill at this moment would leave on the disk, once the autosave is due.
  void Kill(QString const& name) {
    App.Run(SessionManager::AutoSaveDelay + 0.5);
    App.Application.Sessions.CompleteAutoSave();
    std::filesystem::copy(Folder.path().toStdString(), Copies.filePath(name).toStdString(),
                          std::filesystem::copy_options::recursive);
  }
  void Restart(QString const& folder) {
    std::destroy_at(&App);
    std::construct_at(&App, folder, true);
  }
  void Continue(QString const& name, ShaftSuperState page, QString const& tile = "horizontal") {
    Restart(Copies.filePath(name));
    for (QString const& path : QStringList{"mainmenu/shaftgroup", "mainmenu/" + tile, "root/continue"})
      App.TapAtRest(path);
    App.Element(page == ShaftSuperState::Prepare ? "prepare/next" : "measure/undo");
    EXPECT_EQ(Program().State(), page) << qPrintable(name);
  }
  void Type(QString const& field, QString const& keys) {
    App.TapAtRest(field);
    App.RunReally(std::chrono::milliseconds(300));
    App.Type(keys);
  }
};

TEST_F(ShaftContinueWalk, OnThePagesOfTheSetup) {
  Start();
  SetDistances();
  auto const open = [&](QString const& item) {
    App.TapAtRest("prepare/menu2");
    App.RunReally(std::chrono::milliseconds(300));
    App.TapText(item);
  };
  open("Thermal compensation");
  Type("thermal/M-V-First", "0.2-");
  Kill("thermal");
  App.TapText("Done");
  App.TapAtRest("thermal/back");
  open("Machine type");
  App.TapAtRest("machine/down");
  Kill("machine");
  App.TapAtRest("machine/back");
  open("Lock feet");
  // The menu covers the toggle until it has slid out.
  for (int i = 0; i < 10 && Data().LockedFeet().IsLocked(0, 0); ++i) App.TapAtRest("root/shaft/lockfeet/S0");
  ASSERT_FALSE(Data().LockedFeet().IsLocked(0, 0));
  Kill("feet");

  Continue("thermal", ShaftSuperState::Prepare);
  EXPECT_NEAR(Data().GetThermalCompensation(1, Direction::V, ShaftDataModel::ThermPosition::First), -0.2, 1e-9);
  Continue("machine", ShaftSuperState::Prepare);
  EXPECT_EQ(Data().Machine(1).MachineType(), TrainItemType::DieselMotor);
  Continue("feet", ShaftSuperState::Prepare);
  EXPECT_EQ(Data().LockedFeet().LockedFeetOnMachine(0), std::vector{1});
}

TEST_F(ShaftContinueWalk, FromMeasuringToTheReport) {
  Start();
  SetDistances();
  Go(ShaftFSMEvent::Measure);
  ConnectUnits();
  App.TapAtRest("measure/method/swaylo");
  TakePoint(90);
  TakePoint(0);
  Kill("half");
  TakePoint(-90);
  Kill("measure");
  App.Tap("measure/result");
  Kill("result");

  ModelMachine const asFound = Machine;
  TurnTo(0);
  Go(ShaftFSMEvent::Adjust);
  auto const& live = Model().LiveHandler;
  App.Wait([&] { return live.VLive() && live.Context(); }, "live values");
  App.RunWithDevices(2);  // the hand goes from the tablet to the machine
  Machine.V = {};
  TurnTo(0);
  WaitUntilStored();
  Kill("adjust");
  ReportSteps(App).Open();
  Kill("report");

  for (char const* const page : {"report", "adjust"}) {
    Continue(page, ShaftSuperState::Prepare);
    ExpectResult();
  }
  Machine = asFound;
  Continue("result", ShaftSuperState::Prepare);
  ExpectResult();
  // The devices return to their slots by themselves.
  auto const waitForDevices = [&] {
    App.Wait([&] { return Model().BothConnected() && Model().BothHaveGoodValues(); }, "readings");
  };
  Continue("measure", ShaftSuperState::Measure);
  waitForDevices();
  App.Picture("shaft-continue-measure");
  Go(ShaftFSMEvent::Result);
  ExpectResult();
  Continue("half", ShaftSuperState::Measure);
  waitForDevices();
  App.Picture("shaft-continue-half");
  TakePoint(-90);
  ExpectResult();
}

// The machine is moved on while the values are live. A value is stored every 0.8 s, once it has lasted.
TEST_F(ShaftContinueWalk, InTheMiddleOfALiveMove) {
  Start();
  SetDistances();
  Go(ShaftFSMEvent::Measure);
  ConnectUnits();
  Measure(MeasurementMethod::Swaylo);
  TurnTo(0);
  Go(ShaftFSMEvent::Adjust);
  auto const& live = Model().LiveHandler;
  App.Wait([&] { return live.VLive(); }, "live values");
  App.RunWithDevices(2);
  auto const show = [&] { Machine.ShowOn(*App.Application.TestSimulation, 0); };

  // The beams are covered for a while, and the machine is moved meanwhile.
  App.Application.TestSimulation->Hit = false;
  App.RunWithDevices(ShaftLiveHandler::MinBreak + 1);
  Machine.V = {0.3, -0.001};
  show();
  App.Application.TestSimulation->Hit = true;
  App.Wait([&] { return App.HasPopup(); }, "the question");
  App.Picture("shaft-adjust-after-break");
  App.TapText("Yes");

  std::vector<double> offsets{Machine.V.Offset};
  for (int i = 0; i < 50; ++i) {
    offsets.push_back(Machine.V.Offset -= 0.005);
    show();
    App.RunWithDevices(0.1);
  }
  // Without waiting for anything.
  std::filesystem::copy(Folder.path().toStdString(), Copies.filePath("move").toStdString(),
                        std::filesystem::copy_options::recursive);
  Continue("move", ShaftSuperState::Prepare);
  ShaftCalcContext const context(Data(), CalculationObjectType::AsLeft, false);
  double const stored = context.Couplings().at(0).CalcResult().VerticalResult1;
  EXPECT_GT(stored, offsets.back() - 0.005);
  EXPECT_LT(stored, offsets.at(offsets.size() - 20));  // 2 s before
}

TEST_F(ShaftContinueWalk, AManualEntryInImperialUnitsWithoutDevices) {
  App.Application.Settings.SetCurrentUnitSystem(UnitSystem::Imperial);
  Start(ProgramType::Train);
  SetDistances();
  Go(ShaftFSMEvent::Measure);
  App.TapAtRest("measure/method/manual");
  Type("manualentry/h2", "5");
  Type("manualentry/v1", "10");
  Type("manualentry/h2", "-2");
  App.Picture("shaft-continue-manual-entry");
  App.TapText("OK");
  App.Element("measure/continue");
  Kill("manual");

  Restart(Copies.filePath("manual"));
  for (char const* const path : {"mainmenu/shaftgroup", "mainmenu/train", "root/continue"}) App.TapAtRest(path);
  App.Element("measure/change");
  App.Picture("shaft-continue-manual");
  Machine.V = {0.254, 0};
  Machine.H = {0, -0.002};
  ExpectResult(0, 0.001);
}

}  // namespace Kavrel::Orvo::Shaft
