#include "app/tests/AppWindow.h"
#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/bus/messages/PropertyNames.h"
#include "devices/links/tests/ScriptedRadio.h"
#include "programs/service/ServiceProgram.h"
#include "programs/service/wizard/SetDetectorSerialVM.h"

namespace Kavrel::Orvo::Service {
namespace {

class ServiceWalkTest : public testing::Test {
 protected:
  ServiceWalkTest() {
    App.Host.SystemProperties["ro.product.device"] = "rq17";
    App.Application.Sessions.SetIsService(true);
    App.Tap("mainmenu/servicemenu");
    App.Element("service/TestBench");
  }

  ServiceProgram& Program() { return dynamic_cast<ServiceProgram&>(*App.Application.Programs.Running()); }
  // A device with the serial number 1234.
  void Advertise(DetectorTypes type) {
    App.Host.Enqueue(QString("OnPeripheralDiscovered:") + ScriptedRadio::Address +
                     ScriptedRadio::Advertising(static_cast<int>(type)).toBase64());
  }
  void Choose(QString const& slot, int serial) {
    App.Tap(QString("devicelists/%1/%2").arg(slot).arg(serial));
    App.TapText("Close");
  }

  QTemporaryDir m_Folder;
  AppWindow App{m_Folder.path()};
};

TEST_F(ServiceWalkTest, ShowsThePagesOfTheDisplayUnitAndLeaves) {
  App.Window->resize(1024, 600);
  App.Picture("service-menu");
  App.Host.BatteryAnswer = BatteryCharge{64, true};
  for (QString const page : {"Platform", "BatteryCalibration", "OrvoRudSetup"}) {
    App.Tap("service/" + page);
    if (page == "OrvoRudSetup") App.TapText("Do not disturb");
    App.Picture("service-" + page);
    App.TapText("Back");
  }
  EXPECT_EQ(Program().BatteryPage.Percent(), 64);
  EXPECT_TRUE(Program().SetupPage.IsDoNotDisturbEnabled());
  App.Element("service/TestBench");
  App.TapText("Back");
  App.Element("mainmenu/values");
}

TEST_F(ServiceWalkTest, GoesThroughTheWizardWithAProbe) {
  App.Window->resize(1024, 600);
  App.Tap("service/DetectorCalibration");
  App.Picture("service-wizard-empty");
  // The bus never lists this probe, so it stays as it is listed here.
  ListR list(0, 0);
  list.Resources = {{4711,
                     {{Property::Type, UnitType::Vib},
                      {Property::UnitName, "OrvoMek"},
                      {Property::EMTY, static_cast<std::int32_t>(DetectorTypes::OrvoMek)},
                      {Property::ConnectionState, static_cast<std::int32_t>(DetectorState::Connected)}}}};
  App.Application.DeviceManager.HandleListR(list);
  App.Tap("service/step/4711");
  App.Picture("service-wizard-1");
  App.Tap("service/next");
  App.Picture("service-wizard-2");
  App.Tap("service/next");

  App.Tap("service/serial");
  App.Run(0.5);
  for (int i = 0; i < 4; ++i) App.TapText("Erase");
  for (QChar const digit : QString("1234567")) App.TapText(digit);
  App.Picture("service-wizard-3");
  App.TapText("Done");
  App.Tap("service/save");
  auto& page = dynamic_cast<SetDetectorSerialVM&>(*Program().CalibrationPage.SubViewVM());
  EXPECT_EQ(page.Serial(), 1234567);
  App.Until([&] { return page.InfoMsg().startsWith("Save failed"); }, "the failure");
  App.Picture("service-wizard-3-failed");
  App.Tap("service/read");
  EXPECT_EQ(page.Serial(), 4711);

  App.Tap("service/next");
  App.TapText("Read value");
  App.Picture("service-wizard-4");
  App.TapText("Previous");
  App.Element("service/serial");
}

TEST_F(ServiceWalkTest, RunsDemoUnitsOnBothBenches) {
  App.Window->resize(1920, 1080);
  App.Tap("service/TestBench");
  App.Tap("service/slot0");
  Choose("0", 999992);
  App.Tap("service/slot3");
  Choose("3", 22222);
  auto const& rows = Program().TestBenchPage.Items;
  App.Until([&] { return rows.At(0)->Rate() > 0 && rows.At(3)->Rate() > 0 && std::isfinite(rows.At(3)->X()); },
            "values");
  App.Picture("service-bench");
  App.Window->resize(1280, 800);
  App.TapText("Back");

  App.Tap("service/DeviceTestBench");
  auto const& panels = Program().DeviceTestBenchPage.Panels;
  App.Until([&] { return panels.Count() == 8; }, "the panels of the laser");
  App.Picture("service-device");
  App.Element("service/panels").setProperty("contentY", 1100);
  App.Picture("service-device-end");
  App.Element("service/panels").setProperty("contentY", 0);
  App.Tap("service/Status/ToggleShake");
  App.Until([&] { return panels.At(1)->Rows.At(2)->Value() == "NO"; }, "the shake warning to be off");
  App.Tap("service/select");
  Choose("Unit", 11111);
  App.Until([&] { return Program().DeviceTestBenchPage.DeviceName().endsWith("11111"); }, "the detector");
  App.Window->resize(1024, 600);
  App.Picture("service-device-detector");
}

TEST_F(ServiceWalkTest, DrawsTheAdvertisementsOfTheRadio) {
  App.Host.IsAvailable = false;
  App.Tap("service/AdvertisingGraph");
  AdvertisingGraphVM& page = Program().AdvertisingPage;
  EXPECT_FALSE(page.HasRadio());
  App.Picture("service-graph-no-radio");

  App.Host.IsAvailable = true;
  Advertise(DetectorTypes::OrvoHol_M);
  App.TapText("1234");
  auto const& lines = page.Graph.Model.Series;
  App.Until(
      [&] {
        if (App.Frames.FrameCount() % 13 == 0) Advertise(DetectorTypes::OrvoHol_M);
        return lines.Count() == 1 && lines[0].Points.size() > 3 && lines[0].Points.back().y() > 0;
      },
      "the line");
  App.Picture("service-graph");
}

}  // namespace
}  // namespace Kavrel::Orvo::Service
