#include <gmock/gmock.h>

#include <filesystem>

#include "app/walks/FileSteps.h"
#include "app/walks/StraightnessSteps.h"
#include "programs/straightness/prepare/ConnectPageViewModel.h"
#include "programs/straightness/result/ResultPageVM.h"

namespace Kavrel::Orvo::Straightness {

namespace {

using testing::HasSubstr, testing::Not;

// The rail rises by 0.2 mm/m from 0.1 mm and has a bow of 0.3 mm; sideways it drifts by -0.1 mm/m and has a bow of
// -0.12 mm. Both bows are 0 at the ends and largest at 1000 mm.
constexpr std::array<double, 8> Distances{0, 200, 450, 700, 1000, 1400, 1750, 2000};
double Bow(double distance) { return distance * (2000 - distance) / 1e6; }
double High(double distance) { return 0.1 + 0.0002 * distance + 0.3 * Bow(distance); }
double Side(double distance) { return -0.0001 * distance - 0.12 * Bow(distance); }

using Shape = std::function<double(double)>;

// "2 200 0.25 -0.06"
std::string Row(int index, Shape const& v, Shape const& h) {
  auto const text = [](double value) { return QString::number(std::round(value * 100) / 100 + 0.0, 'f', 2); };
  double const distance = Distances[index];
  return QString("%1 %2 %3 %4").arg(index + 1).arg(distance).arg(text(v(distance)), text(h(distance))).toStdString();
}

class StraightnessWalk : public StraightnessSteps {
 protected:
  void MoveTo(double high, double side) {
    Devices().SPsdY = -high;
    Devices().SPsdX = -side;
    WaitForRaw(-side, -high);
  }
  void ExpectResult(Shape const& v, Shape const& h) {
    std::string const screen = ScreenText();
    for (int i = 0; i < 8; ++i) EXPECT_THAT(screen, HasSubstr(Row(i, v, h)));
    for (auto const& [graph, shape] : {std::pair(&Page<ResultPageVM>().VGraph, v), {&Page<ResultPageVM>().HGraph, h}}) {
      auto const& drawn = graph->Series().at(0)->ConvertedValues;
      ASSERT_EQ(drawn.size(), Distances.size());
      for (std::size_t i = 0; i < drawn.size(); ++i) {
        EXPECT_EQ(drawn[i].second, Distances[i]);
        EXPECT_NEAR(drawn[i].first, shape(Distances[i]), 0.00501);
      }
    }
  }
  void StartWithThreePoints() {
    OpenProgram("straightness");
    App->Type("3", "Next");
    App->Type("0", "Next");
    App->Type("1000", "Done");
    ChooseDevices(TestLaser, TestDetector);
  }
  void WaitForMessage(QString const& message) {
    App->Wait([&] { return Page().Message() == message; }, qPrintable(message));
  }
  void WaitForText(char const* text) {
    App->Wait([&] { return ScreenText().find(text) != std::string::npos; }, text);
  }
};

TEST_F(StraightnessWalk, ScreenGraphAndReportShowTheRail) {
  OpenProgram("straightness");
  App->Type("8", "Next");
  App->Picture("straightness-1-guide");
  App->TapText("Done");
  App->TapText("Use this list");
  App->TapText("Distance of no. 1");
  for (double const distance : Distances) {
    if (distance == 1750) App->Picture("straightness-2-distances");
    App->Type(QString::number(distance), "Next");
  }
  App->Picture("straightness-2-prepared");
  ChooseDevices(TestLaser, TestDetector);
  MoveTo(0, 0);
  App->Picture("straightness-3-connect");
  App->Tap("connect/measure");
  for (double const distance : Distances) {
    MoveTo(High(distance), Side(distance));
    if (distance == 1000) App->Picture("straightness-4-measure");
    TakeValue();
  }
  App->Picture("straightness-4-measured");

  App->TapText("Show result");
  ExpectResult(High, Side);
  App->TapText("Around 0");
  ExpectResult([](double d) { return 0.3 * Bow(d) - 0.15; }, [](double d) { return 0.06 - 0.12 * Bow(d); });
  App->TapText("Ref. points");
  App->TapText("Reference point 1");
  TapRow("straightness/row7");  // brings the last row into view
  App->Picture("straightness-5-references");
  App->TapText("Reference point 8");
  Shape const v = [](double d) { return 0.3 * Bow(d); }, h = [](double d) { return -0.12 * Bow(d); };
  ExpectResult(v, h);
  EXPECT_THAT(ScreenText(), HasSubstr("Peak to peak 0.30 0.12"));

  App->Tap("straightness/tolerance");
  App->TapText("Add a tolerance");
  App->Tap("addtolerance/vmax");
  App->Type(".22", "Next");
  App->Type("-.1", "Next");
  App->Type(".15", "Next");
  App->Picture("straightness-5-new-tolerance");
  App->Type("-.15", "Done");
  EXPECT_TRUE(App->IsAboveKeyboard("addtolerance/name"));
  App->Write("addtolerance/name", "Machine bed");
  App->TapText("Save");
  App->Picture("straightness-5-tolerances");
  EXPECT_THAT(ScreenText(), HasSubstr(" Machine bed "));
  App->TapText("Done");
  App->Picture("straightness-6-table");
  App->TapText("Graphs");
  TapRow("straightness/row4");
  App->Picture("straightness-7-graphs");

  Report().Open();
  Report().Finish("Guide rail 2");

  // Opened again from its file, it can be looked at only.
  App->TapText("Menu");
  App->TapText("Main menu");
  FileSteps const files(*App);
  files.Open();
  files.Tap("Guide rail 2");
  App->Element("straightness/row1");
  ExpectResult(v, h);
  EXPECT_FALSE(Page<ResultPageVM>().ReferenceMode.CanChangeRefMode());
  EXPECT_FALSE(Page<ResultPageVM>().ResultTable.Rows.At(0)->CanToggleReference);
  Report().Open();
  QString const pdf = Report().SavePdf(true);
  KeepReport(pdf, "Straightness-StraightnessReport_Full-default");
  for (std::string const& text : {PdfText(pdf), SpreadsheetText(Report().SaveSpreadsheet())}) {
    for (char const* const line :
         {"1 0 0.00 Within 0.00 Within Ref.", "2 200 0.11 Within -0.04 Within\n", "5 1000 0.30 Outside -0.12 Within\n",
          "Maximum 0.30 0.00", "3 of 8 outside -0.10 to 0.22 0 of 8 outside -0.15 to 0.15", "66666", "999993"}) {
      EXPECT_THAT(text, HasSubstr(line));
    }
  }

  App->TapText("Result");
  App->Application.Settings.SetCurrentUnitSystem(UnitSystem::Imperial);
  App->Window->resize(1024, 600);
  App->TapText("Graphs");
  App->Picture("straightness-8-finished-imperial");
}

TEST_F(StraightnessWalk, TroubleChangesAndAKillLoseNothing) {
  StartWithThreePoints();
  App->Tap("connect/measure");
  MoveTo(0.1, 0);
  TakeValue();

  // So strong a filter leaves time to interrupt the reading.
  App->Application.DeviceManager.SetCurrentFilterLevel(10);
  App->Run(PopupStack::DoubleTapTime);
  App->Tap("straightness/take");
  Devices().Hit = false;
  WaitForMessage("No value was taken. Take it again at the marked point");
  App->Picture("straightness-blocked");
  Devices().Hit = true;
  App->Wait([&] { return Page().CanTakeValue(); }, "the beam");
  App->Picture("straightness-no-value");
  App->Tap("straightness/take");
  Devices().ShakeWarning = true;
  WaitForMessage("Laser not steady. Tap its warning to go on");
  App->Picture("straightness-shaken");
  EXPECT_EQ(Program().MeasurementLogic.CurrentData().MeasuredCount, 1);
  Devices().ShakeWarning = false;
  WaitForMessage("No value was taken. If the laser or a point was moved, measure all again");
  App->Picture("straightness-no-value-shaken");
  App->Application.DeviceManager.SetCurrentFilterLevel(0);
  for (double const high : {0.4, 0.3}) {
    MoveTo(high, 0);
    TakeValue();
  }
  App->TapText("Ref. points");
  App->TapText("Reference point 1");
  App->TapText("Reference point 2");
  TapRow("straightness/row2");
  App->TapText("Clear point");
  App->TapText("Reference point 2");
  App->TapText("Reference point 3");

  App->TapText("Distances");
  App->TapText("Add point");
  App->Type("250", "Done");
  App->TapText("Distance of no. 4");
  App->Type("<<<<800", "Done");
  TapRow("straightness/point3");
  App->TapText("Delete point");
  App->TapText("Yes");

  App->Application.Sessions.CompleteAutoSave();
  QTemporaryDir const disk;
  std::filesystem::copy(Folder.path().toStdString(), disk.path().toStdString(),
                        std::filesystem::copy_options::recursive);
  App.reset();
  App = std::make_unique<AppWindow>(disk.path(), true);
  OpenProgram("straightness");
  App->Tap("root/continue");
  App->Element("straightness/row2");
  App->Wait([&] { return Page().CanTakeValue(); }, "the stored detector");
  TapRow("straightness/row2");
  MoveTo(0.25, 0);
  TakeValue();
  // The line from 0.1 at 0 to 0.3 at 800 is at 0.1625 there.
  EXPECT_THAT(ScreenText(), HasSubstr("1 0 0.00 0.00 2 250 0.09 0.00 3 800 0.00 0.00"));
  App.reset();
}

TEST_F(StraightnessWalk, AToleranceIsDeletedAndAnotherAddedAtOnce) {
  StartWithThreePoints();
  App->Tap("connect/measure");
  MoveTo(0.1, 0);
  TakeValue();
  App->TapText("Result");
  App->Tap("straightness/tolerance");
  auto const add = [this](QString const& limit) {
    App->TapText("Add a tolerance");
    App->Tap("addtolerance/vmax");
    for (QString const& text : {limit, '-' + limit, limit}) App->Type(text, "Next");
    App->Type('-' + limit, "Done");
    App->TapText("Save");
  };
  add(".3");
  add(".2");
  App->TapText("Delete tolerance");
  EXPECT_THAT(ScreenText(), Not(HasSubstr("This measurement then has no tolerance.")));
  App->TapText("Yes");
  add(".25");
  App->TapText("Delete tolerance");
  EXPECT_THAT(ScreenText(), HasSubstr("This measurement then has no tolerance."));
  App->Picture("straightness-5-delete-tolerance");
  App->TapText("No");
  App->TapText("Done");
  App->Window->resize(1024, 600);
  App->Picture("straightness-6-one-measured");
  EXPECT_THAT(ScreenText(), HasSubstr("1 of 3 measured, all within tolerance"));

  StraightnessToleranceService& service = Program().ToleranceService;
  for (char name = 'a'; name <= 'l'; ++name) {
    StraightnessToleranceSO tolerance;
    tolerance.Name = QString("Fan ") + name;
    tolerance.SetVertical({{.Max = 0.1, .Min = -0.1}});
    service.SetSessionTolerance(service.Add(tolerance), true);
  }
  App->Tap("straightness/tolerance");
  App->Picture("straightness-5-chosen-tolerance");
  EXPECT_THAT(ScreenText(), HasSubstr("Fan k"));  // which is above the chosen one
}

TEST_F(StraightnessWalk, ReturnsFromIndexingWithItsDevices) {
  StartWithThreePoints();
  App->Until([&] { return Program().MeasurementLogic.MeasurementFSM.Selected(LaserSlotName)->IsConfigured(); },
             "the laser");
  App->Window->resize(1920, 1080);
  App->Tap("connect/live0");
  App->TapText("Enlarge");
  App->Picture("straightness-enlarged");
  App->Tap("connect/live0");
  App->Window->resize(1280, 800);
  App->Tap("connect/live1");
  App->TapText("Index the levels");
  App->Tap("indexing/exit");
  App->TapText("Yes");
  MoveTo(0.2, 0);
  WaitForText("V 0.20 mm");  // what is zeroed is the median of the last readings
  Page<ConnectPageViewModel>().Slots.Named(DetectorSlotName)->ZeroDeviceCommand()->Execute();
  App->Tap("connect/measure");
  WaitForText("Zeroed");
  App->Picture("straightness-zeroed");
  Page().Slots.Named(DetectorSlotName)->ResetDeviceCommand()->Execute();
  MoveTo(0.1, 0);
  TakeValue();
  EXPECT_NEAR(Program().MeasurementLogic.CurrentData().Points[0].V, 0.1, 1e-6);
  EXPECT_EQ(Program().DataModel.Detector()->SerialNumber, TestDetector);
  ASSERT_NE(Program().MeasurementLogic.MeasurementFSM.Selected(LaserSlotName), nullptr);
  // The program follows its new slots.
  Program().MeasurementLogic.ClearPoint(Program().DataModel.CurrentData()[0].Id);
  App->Application.DeviceManager.Slots()[0]->ClearSelected();
  EXPECT_FALSE(Program().DataModel.HasConnectedLaser());
}

// Where the spacing doubles, a new distance is the old one of the next point.
TEST_F(StraightnessWalk, TypedDistancesReplaceTheOldOnes) {
  OpenProgram("straightness");
  App->Type("4", "Next");
  App->TapText("Done");
  App->TapText("Use this list");
  for (int const spacing : {100, 200}) {
    App->TapText("Distance of no. 1");
    for (int i = 0; i < 4; ++i) App->Type(QString::number(i * spacing), "Next");
  }
  for (int i = 0; i < 4; ++i) EXPECT_EQ(Program().DataModel.CurrentData()[i].Distance, i * 200);

  // On the page "Measure" too, beside whose keypad the reference can be changed.
  App->TapText("Measure");
  App->TapText("Distance of no. 1");
  App->Type("200", "Next");
  App->Type("400", "Next");
  App->Type("60");
  App->TapText("Around 0");
  App->Type("0", "Done");
  App->Picture("straightness-equal-distances");
  App->TapText("Distance of no. 4");
  App->Type("800", "Done");
  for (int i = 0; i < 4; ++i) EXPECT_EQ(Program().DataModel.CurrentData()[i].Distance, (i + 1) * 200);
}

TEST_F(StraightnessWalk, ReportsNoPointsAndTwoHundred) {
  OpenProgram("straightness");
  App->TapText("Done");
  App->TapText("Result");
  App->Picture("straightness-empty-result");
  Report().Open();
  EXPECT_FALSE(Report().Page().HasFailed());

  App->TapText("Measure");
  App->Picture("straightness-empty");
  App->TapText("Enter distances");
  App->TapText("Enter one by one");
  App->Picture("straightness-empty-list");
  App->TapText("Measure");
  StraightnessDataModel& data = Program().DataModel;
  data.CreateMultiplePoints(200);
  data.SpreadPointsByPositions(0, 19900);
  for (int i = 0; i < 199; ++i) data.MeasurePoint(data.CurrentData()[i].Id, 0, i / 100.0, 0);
  Report().Open();
  Report().Finish("Long rail");
  QString const pdf = Report().SavePdf(false);
  KeepReport(pdf, "straightness-long");
  EXPECT_THAT(PdfText(pdf), HasSubstr("199 19800 1.98 0.00\n200 19900 --- ---"));
  EXPECT_THAT(PdfText(pdf), HasSubstr("Average 0.99 0.00"));
}

}  // namespace
}  // namespace Kavrel::Orvo::Straightness
