#include <filesystem>

#include "app/walks/FileSteps.h"
#include "app/walks/ReportSteps.h"
#include "programs/geometry/GeoBaseProgram.h"

namespace Kavrel::Orvo::GeoBase {
namespace {

class GeometryWalk : public testing::Test {
 protected:
  void Start(QString const& tile, bool hasTestDevices = true) {
    App = std::make_unique<AppWindow>(Folder.path(), hasTestDevices);
    Tap("mainmenu/" + tile);
    App->Element("prepare/next");
  }
  GeoBaseProgram& Program() { return dynamic_cast<GeoBaseProgram&>(*App->Application.Programs.Running()); }
  GeoSectionMeasurementHandler& Handler() { return Program().MeasurementModel.SectionHandler; }
  void Tap(QString const& path) { App->Tap(path); }
  void Connect(std::vector<std::int32_t> const& serialNumbers) {
    for (int i = 0; std::int32_t const serialNumber : serialNumbers) {
      DeviceSlot& slot = *App->Application.DeviceManager.Slots().at(i++);
      App->Wait([&] { return slot.Select(serialNumber); }, "the device");
    }
    App->Wait([&] { return Handler().CanTakeValue(); }, "a reading");
  }
  void TakeValue() {
    int const count = Program().MeasurementVM.MeasuredCount();
    auto const isTaken = [&] { return Program().MeasurementVM.MeasuredCount() > count; };
    // On a busy machine, readings that come late end an acquisition.
    for (int tries = 0; tries < 20 && !isTaken(); ++tries) {
      Tap("measure/take");
      App->Wait([&] { return isTaken() || Handler().CanTakeValue(); }, "the value");
      App->Run(0.5);  // a tap at once would count as a double tap
    }
    EXPECT_TRUE(isTaken());
  }
  void PutOn(double height) {
    App->Application.TestSimulation->MFollowsS = false;
    App->Application.TestSimulation->MPsdY = -height;
    App->Wait([&] { return std::abs(Program().MeasurementModel.M()->DataView.Psd0Y() - height) < 1e-4; }, "the height");
  }
  void Take(std::vector<double> const& heights) {
    for (double const height : heights) PutOn(height), TakeValue();
  }
  void Resize(int width, int height) {
    App->Window->resize(width, height);
    App->RunReally(std::chrono::milliseconds(200));
  }
  QString SaveReport(QString const& name, QString const& templateName) {
    ReportSteps const report(*App);
    report.Open();
    report.Finish(name);
    QString const pdf = report.SavePdf(false);
    KeepReport(pdf, templateName);
    return pdf;
  }
  void MeasureWithDemoUnit(QString const& serialNumber) {
    Tap("prepare/next");
    Tap("measure/units");
    Tap("devicelists/M/" + serialNumber);
    App->TapText("Done");
    auto const& model = Program().MeasurementModel;
    while (!model.AllPointsMeasured()) {
      App->Run(0.05);
      App->Wait([&] { return std::abs(model.M()->DataView.Psd0Y() + App->Application.Simulation.MPsdY) < 0.02; },
                "the demo to move");
      TakeValue();
    }
  }
  // On a grid of four points. The sum is 0 for any plane, however the laser is tilted.
  void ExpectHighCornerAndReport(QString const& picture = {}) {
    Tap("measure/result");
    if (!picture.isEmpty()) App->Picture(picture);
    auto const value = [&](int column, int row) { return Program().DataModel.Entity.At(column, row)->Value(); };
    EXPECT_NEAR(value(0, 0) + value(1, 1) - value(0, 1) - value(1, 0), GeometryDemo::HighCorner, 0.2);
    ReportSteps(*App).Open();
    App->Element("report/finish");
    std::string const text = PdfText(Folder.filePath("generate_geo_report.pdf"));
    EXPECT_NE(text.find("Demo"), std::string::npos) << text;  // instead of its serial number
  }

  QTemporaryDir Folder, Disk;
  std::unique_ptr<AppWindow> App;
};

// The table is the plane 1 + 0.0002 x - 0.0005 y, with its corner B3 0.4 mm too high.
TEST_F(GeometryWalk, FlatnessFromItsTileToItsReport) {
  Start("basicflatness");
  App->Picture("flatness-prepare");
  App->TapText("6");
  App->TapText("Table");
  Tap("root/input/A1-A2");
  EXPECT_FALSE(Program().PrepareVM.MeasurePointDistances.At(0)->ShowLargeInfoText());
  App->Picture("flatness-keypad");
  auto const type = [this](QString const& number, char const* button) {
    App->Type(number);
    App->TapText(button);
  };
  auto const waitForKeypad = [this] {
    App->Until([&] { return Program().Fsm.Current() == GeoBaseFSMState::PrepareIdle; }, "the keypad to close");
  };
  type("0", "Next");
  type("1500", "Next");
  type("800", "Done");
  waitForKeypad();
  App->Picture("flatness-missing-distance");
  App->TapText("Enter distances");
  type("500", "Done");
  waitForKeypad();
  Tap("prepare/next");
  App->Picture("flatness-choose-unit");
  Connect({66666});
  Take({1, 1.1});
  // So strong a filter leaves time to lift the detector too soon, and slowly.
  App->Application.DeviceManager.SetCurrentFilterLevel(3);
  Tap("measure/take");
  App->Wait([this] { return Handler().AcquireProgress() > 60; }, "the value to be nearly complete");
  for (double height = 1.1; height < 9; height += 0.3) {
    App->Application.TestSimulation->MPsdY = -height;
    App->Wait(
        [&, last = Program().MeasurementModel.M()->ReadingNumber()] {
          return Program().MeasurementModel.M()->ReadingNumber() != last;
        },
        "a reading");
  }
  App->Application.TestSimulation->Hit = false;
  App->Wait(
      [&] { return Program().MeasurementVM.Message() == "No value was taken. Take it again at the marked point"; },
      "the message");
  App->Application.TestSimulation->Hit = true;
  App->Application.DeviceManager.SetCurrentFilterLevel(0);
  PutOn(1.9);
  App->Picture("flatness-no-value");
  Tap("measure/zoom");
  App->Picture("flatness-no-value-zoom");
  Tap("measure/zoom");
  TakeValue();

  PutOn(9.8);
  Tap("measure/take");
  App->TapText("No");
  App->Application.TestSimulation->Hit = false;
  App->Wait([&] { return Program().MeasurementVM.Message() == "The laser beam does not reach the detector"; },
            "the message");
  Tap("measure/zoom");
  App->Picture("flatness-no-beam");

  // Only what is on the disk survives a kill.
  App->Run(SessionManager::AutoSaveDelay + 0.5);
  App->Application.Sessions.CompleteAutoSave();
  std::filesystem::copy(Folder.path().toStdString(), Disk.path().toStdString(),
                        std::filesystem::copy_options::recursive);
  App.reset();
  App = std::make_unique<AppWindow>(Disk.path(), true);
  Tap("mainmenu/basicflatness");
  Tap("root/continue");
  Tap("prepare/next");
  Connect({66666});
  Take({0.6});
  App->Picture("flatness-measure");
  Take({0.7, 1.4});
  Tap("measure/point0-2");
  App->TapText("Yes");
  Take({1.4});

  Tap("measure/result");
  // Against a further slope s, row A needs a band of 2000 s and row B one of 0.4 - 1500 s. B3 is at the band's top.
  double const band = 2000 * 0.4 / 3500;
  auto const& grid = Program().DataModel.Entity;
  for (auto const& [mode, corner] : {std::pair("Above 0", band), std::pair("Below 0", 0.0), std::pair("Raw", 0.4),
                                     std::pair("Around 0", band / 2)}) {
    App->TapText(mode);
    EXPECT_NEAR(grid.At(2, 1)->Value(), corner, 1e-3) << mode;
  }
  App->Picture("flatness-fit");
  App->TapText("Ref. points");
  Program().MeasurementModel.ReferenceModel.TrySetReferencePoints({grid.At(0, 0), grid.At(2, 0), grid.At(2, 1)});
  Tap("result/B3");
  App->Picture("flatness-picked-up");
  Tap("result/B1");
  App->Picture("flatness-result");
  SceneContent const& scene = Program().SceneFSM.Scene.Content();
  EXPECT_GT(scene.Find("B3")->Place.Position.y(), scene.Find("B2")->Place.Position.y() + 1);

  QString const pdf = SaveReport("Bed plate 2", "BasicFlatness-GeoReport_Full-default");
  std::string const text = PdfText(pdf);
  for (char const* const line :
       {"A1 0.00 B1 0.00\nA2 0.00 B2 0.00\nA3 0.00 B3 0.40", "A2-A3 1500", "A1-B1 800", "66666"})
    EXPECT_NE(text.find(line), std::string::npos) << line << " is not in\n" << text;

  Program().HomeCommand()->Execute();
  App->Element("mainmenu/twist");
  FileSteps const files(*App);
  files.Open();
  files.Press("filter");
  App->TapText("Flatness");
  files.Press("done");
  files.Tap("Bed plate");
  App->Until([&] { return dynamic_cast<GeoBaseProgram*>(App->Application.Programs.Running()); }, "the program");
  Tap("prepare/next");
  App->Picture("flatness-finished");
  Tap("measure/result");
  App->Element("result/next");
  EXPECT_TRUE(Program().DataModel.IsLocked());
  EXPECT_FALSE(Program().ResultVM.AvailableReferenceModes.At(0)->IsEnabled());
  EXPECT_NEAR(Program().DataModel.Entity.At(2, 1)->Value(), 0.4, 1e-4);
}

TEST_F(GeometryWalk, TwistOnRailsWithUndo) {
  Start("twist");
  Resize(1024, 600);
  App->TapText("8");
  App->TapText("Beams");
  App->Picture("twist-prepare");
  Tap("prepare/next");
  Connect({66666, 55555});
  Take({1, 1.05, 1.16, 1.3, 2, 2.375, 5});
  Tap("measure/undo");
  App->Picture("twist-undo");
  App->TapText("Last value");
  Take({2.9, -1});
  App->Picture("twist-measure");
  Take({-1.425, -2, 0, 0.02, 0.03, 0});
  Tap("measure/result");
  App->Picture("twist-result");
  App->TapText("Measure");
  Tap("measure/result");  // opened again, the page has new buttons
  EXPECT_NEAR(Program().DataModel.Entity.At(3, 1)->Z(), 0.3, 1e-4);
  std::string const text = PdfText(SaveReport("Pump frame 4", "Twist-GeoReport_Full-default"));
  EXPECT_NE(text.find("Default reference points"), std::string::npos) << text;
}

TEST_F(GeometryWalk, TheDemoUnitsMeasureTwist) {
  Start("twist", false);
  MeasureWithDemoUnit("22222");
  ExpectHighCornerAndReport();
}

TEST_F(GeometryWalk, TheDemoUnitMeasuresFlatnessOnALargeScreen) {
  Start("basicflatness", false);
  App->TapText("4");
  MeasureWithDemoUnit("999994");
  Resize(1920, 1080);
  App->Picture("large-measure");
  ExpectHighCornerAndReport("large-result");
}

TEST_F(GeometryWalk, AStoredGridOfAnImpossibleSizeIsRefused) {
  Start("twist");
  auto const part = App->Application.Sessions.CurrentSession()->GetPart<GeoBasePart>();
  dynamic_cast<CartesianEntitySO&>(*part->Entities.front()).XDeltas.assign(5000, 1);
  Program().DataModel.SetFoundationType(FoundationType::Beams);  // stores it
  Program().HomeCommand()->Execute();
  Tap("mainmenu/twist");
  Tap("root/continue");
  App->TapText("OK");
  App->Run(PopupStack::FadeTime + 0.1);
  Tap("mainmenu/twist");
  Tap("root/new");
  App->Element("prepare/next");
  EXPECT_EQ(Program().DataModel.NumberOfMeasurePoints(), 4);
}

TEST_F(GeometryWalk, SixteenPointsOnASmallScreenInInches) {
  Start("basicflatness");
  App->Application.Units.SetCurrentUnitSystem(UnitSystem::Imperial);
  Resize(1024, 600);
  App->TapText("16");
  for (int i = 0; i < 16; ++i)
    Program().DataModel.SetVValueForPoint(0, i, std::sin(i % 8 * 0.7) * (i < 8 ? 0.3 : -0.5));
  Tap("root/input/A1-A2");
  for (int i = 1; i <= 8; ++i) {
    App->TapText("2");
    App->TapText(QString::number(i));
    App->TapText(i == 8 ? "Done" : "Next");
  }
  App->Until([&] { return Program().Fsm.Current() == GeoBaseFSMState::PrepareIdle; }, "the keypad to close");
  for (int i = 0; auto const& [key, value] : Program().DataModel.Spacings())
    EXPECT_NEAR(value, (20 + ++i) * 25.4, 1e-6) << key.toStdString();
  App->Picture("sixteen-prepare");
  Tap("prepare/settings");
  App->Picture("sixteen-settings");
  App->TapText("Apply");
  App->Run(PopupStack::FadeTime);
  Tap("prepare/next");
  App->Picture("sixteen-measure");
  Tap("measure/zoom");
  App->Picture("sixteen-zoom");
  Tap("measure/result");
  App->TapText("Ref. points");
  App->Picture("sixteen-result");
  EXPECT_TRUE(App->Element("result/B8").isVisible());
}

}  // namespace
}  // namespace Kavrel::Orvo::GeoBase
