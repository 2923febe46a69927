#include "app/MainApplication.h"

#include "app/developer/DeveloperVM.h"
#include "app/tests/AppWindow.h"
#include "calculations/tolerances/SimpleShaftToleranceManager.h"
#include "configuration/AccessCodes.h"
#include "devices/bus/catalogue/DetectorTypes.h"
#include "persistence/ShaftToleranceStore.h"
#include "programs/straightness/model/StraightnessConfiguration.h"
#include "testing/TestData.h"
#include "testing/WaitUntil.h"

using namespace Kavrel::Orvo;

namespace {

TEST(MainApplication, ReadsSimulatedUnits) {
  QTemporaryDir folder;
  Clock const clock;
  ScriptedHost host;
  FrameLoop frames(clock);
  MainApplication application(clock, host, frames, folder.path());
  application.Start();
  EXPECT_TRUE(host.TakeCalls().contains("StartScanning"));

  application.DeviceManager.Configure(DevicePriority::None, {{"M", {DetectorTypes::OrvoHol_M}}});
  application.DeviceSuperSystem.StartMeasuring();
  auto& slot = *application.DeviceManager.Slots().front();
  auto const isRead = [&] {
    auto const* const detector = dynamic_cast<Detector const*>(slot.Selected());
    return detector && detector->BatteryPercentage() == 100;
  };
  WaitUntil(isRead, "the charge", [&] {
    frames.Step();
    slot.Select(22222);
  });
}

TEST(MainApplication, RunsWithoutDevices) {
  QTemporaryDir folder;
  Clock const clock;
  ScriptedHost host;
  FrameLoop frames(clock);
  MainApplication application(clock, host, frames, folder.path());
  application.UseInprocBus = false;
  application.Start();
  application.Programs.LoadProgram(ProgramType::Service);
  for (int i = 0; i < 100; ++i) frames.Step();
  QStringList const calls = host.TakeCalls();
  EXPECT_FALSE(calls.contains("KavrelStartBluetooth") || calls.contains("StartScanning"));
  EXPECT_NE(application.Programs.Running(), nullptr);
}

// Users have data folders with such files. Those in "released" never change.
TEST(MainApplication, AnUpdateKeepsCodesAndOwnTolerances) {
  SCOPED_TRACE("Lost, since a stored file, its member or the encryption got another name or form");
  QTemporaryDir folder;
  for (QString const& name : QDir(TestData("released")).entryList(QDir::Files)) {
    ASSERT_TRUE(QFile::copy(TestData("released/" + name), folder.filePath(name)));
  }
  Clock const clock;
  ScriptedHost host;
  FrameLoop frames(clock);
  MainApplication application(clock, host, frames, folder.path());
  EXPECT_TRUE(AccessCodes::IsCode(application.Config, application.Encryption, AccessCodes::ServiceModeCode, 12345678));
  ShaftToleranceStore shaft(application.Config);
  EXPECT_EQ(SimpleShaftToleranceManager(shaft).ToleranceTableNames().back(), "Pumps");
  Straightness::StraightnessConfigurationManager const straightness(application.Config);
  EXPECT_EQ(straightness.Current.Tolerances.size(), 1u);
}

TEST(MainApplication, DevelopersWatchAUnitsValueMove) {
  QTemporaryDir folder;
  AppWindow app(folder.path(), true);
  auto const& popups = app.Application.Dialogs.Popups;
  app.Host.KeyDown("F10");
  app.Host.KeyUp("F10");
  EXPECT_TRUE(popups.List().empty());
  app.Application.Sessions.SetIsDeveloperMode(true);
  app.Host.KeyDown("F10");
  ASSERT_EQ(popups.List().size(), 1u);
  auto* const page = qobject_cast<DeveloperVM*>(popups.List().front()->Content());
  EXPECT_GT(page->TestValues()->rowCount({}), 0);

  page->Panel()->SetIsRepeating(true);
  app.Until([&] { return !page->Panel()->Value().isEmpty(); }, "a value");
  QString const first = page->Panel()->Value();
  app.Until([&] { return page->Panel()->Value() != first; }, "another value");
  app.Picture("developer");
  popups.List().front()->Close();
  app.Run(1);
}

}  // namespace
