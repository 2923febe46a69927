#include <gmock/gmock.h>

#include "app/DemoTrain.h"
#include "app/walks/ReportSteps.h"
#include "app/walks/ShaftWalk.h"
#include "programs/shaft/measure/MeasurementPageVM.h"
#include "programs/shaft/result/AdjustPageViewModel.h"

namespace Kavrel::Orvo::Shaft {

// What a newcomer does without any real devices: only taps, and the demo turns the shafts and moves the machine.
class ShaftDemoWalk : public ShaftWalk {
 protected:
  // As after a plain start: without the test devices.
  ShaftDemoWalk() : ShaftWalk(false) {}

  void EnterDistances() {
    App.TapAtRest("root/input/0-S-M");
    for (QString const number : {"200", "80", "1480", "180", "400"}) {
      App.Settle();
      // S-C comes filled in with half of S-M.
      for (int digits = number == "80" ? 3 : 0; digits > 0; --digits) App.TapText("Erase");
      for (QChar const digit : number) App.TapText(digit);
      App.TapText(number == "400" ? "Done" : "Next");
    }
  }
  void OpenMeasurementPage() {
    for (auto const* const path : {"mainmenu/shaftgroup", "mainmenu/horizontal"}) App.TapAtRest(path);
    EnterDistances();
    App.TapAtRest("prepare/next");
    App.TapAtRest("measure/units");
    App.Tap("devicelists/S/11111");
    App.Picture("shaft-demo-units");
    App.TapText("Done");
    App.Wait([&] { return Handler().CanTakeValue(); }, "the demo devices");
  }
  void WaitFor(double seconds) {
    double const end = App.Frames.Time() + seconds;
    App.Wait([&] { return App.Frames.Time() > end; }, "time to pass");
  }
  void TakePoints(int count) {
    for (int i = 1; i <= count; ++i) {
      WaitFor(2);  // the shafts turn by 165 degrees at most
      App.Tap("measure/take");
      App.Wait([&] { return Handler().ValuesCount() == i; }, "the value");
    }
  }
  bool IsAligned(Direction direction) {
    auto const& live = Model().LiveHandler;
    if (!live.Context()) return false;
    auto const& result = live.Context()->Couplings().at(0).Result->CouplingOffsetAngle();
    return std::abs(result.Offset(direction)) < 0.01 && std::abs(result.Angle(direction)) < 0.0001;
  }
};

TEST_F(ShaftDemoWalk, FromTheTileToTheReport) {
  OpenMeasurementPage();
  ASSERT_EQ(Handler().Method(), MeasurementMethod::Sweep);
  App.Tap("measure/take");
  WaitFor(5);
  App.Picture("shaft-demo-sweep");
  WaitFor(5);
  App.Tap("measure/take");
  App.Tap("measure/result");
  ExpectResult();
  App.Picture("shaft-demo-result");

  Go(ShaftFSMEvent::Adjust);
  App.Wait([&] { return IsAligned(Direction::V); }, "the vertical adjustment");
  App.Wait([&] { return IsAligned(Direction::H); }, "the horizontal adjustment");
  WaitFor(2);
  App.Picture("shaft-demo-adjusted");
  ReportSteps const report(App);
  report.Open();
  App.Picture("shaft-demo-report");
  Machine.V = Machine.H = {};
  ExpectResult(0, 0.02);
  report.Finish("Demo");
  // The demo devices' noise may change the last digit.
  EXPECT_THAT(PdfText(report.SavePdf(false)), testing::ContainsRegex(R"(0\.(39|40|41) -0\.10 -0\.2[456] 0\.06)"));
}

// All couplings are measured, then B is moved at the first one. What is calculated for the second must be what the
// devices then find there.
TEST_F(ShaftDemoWalk, MovingAMachineOfATrainChangesItsOtherCoupling) {
  Start(ProgramType::Train);
  SetDistances();
  auto const measure = [&](int coupling) {
    Data().SetCurrentCouplingIndex(coupling);
    Go(ShaftFSMEvent::Measure);
    if (!Model().S()) ConnectUnits(11111, 22222);
    Handler().SetMethod(MeasurementMethod::NineTwelveThree);
    TakePoints(3);
    Go(ShaftFSMEvent::Result);
  };
  measure(0);
  measure(1);
  Data().SetCurrentCouplingIndex(0);
  Go(ShaftFSMEvent::Adjust);
  App.Element("adjustcoupling/sm");
  App.Settle();
  App.TapText("Continue");
  App.TapAtRest("adjust/moveright");
  App.TapText("12");
  App.Wait([&] { return IsAligned(Direction::V); }, "the vertical adjustment");
  WaitFor(3);
  Go(ShaftFSMEvent::Result);
  App.Settle();
  App.Picture("shaft-demo-train");

  // C stays where it was, and B is now in line with A. The coupling centres are 960 mm apart.
  ModelMachine const first, second = DemoTrain::Found(ShaftAppMode::Train, 1);
  Machine.V = {first.V.Offset + 960 * first.V.Angle + second.V.Offset, first.V.Angle + second.V.Angle};
  Machine.H = second.H;
  // The devices' noise over 200 mm grows fivefold on that length.
  ExpectResult(1, 0.08);
  measure(1);
  ExpectResult(1, 0.08);
}

// She follows the yellow button, and where there is none, the page's message.
TEST_F(ShaftDemoWalk, TheYellowButtonLeadsThroughATrainToTheReport) {
  Start(ProgramType::Train);
  for (int more = qEnvironmentVariableIntValue("ORVO_MACHINES") - Data().MachineCount(); more > 0; --more) Data().AddMachine();
  SetDistances();
  App.Tap("prepare/next");
  ConnectUnits(11111, 22222);
  QString last;
  int const end = 400;
  for (int i = 0; Program().State() != ShaftSuperState::Report && i < end; ++i) {
    QString done;
    if (Program().State() == ShaftSuperState::Measure) {
      auto const& page = dynamic_cast<MeasurementPageVM&>(*Program().CurrentVM());
      done = !page.IsDone() ? "measure/take" : page.LeadsToNextCoupling() ? "measure/continue" : "measure/result";
      App.Tap(done);
      if (page.Acquiring()) WaitFor(4);
    } else if (Program().State() == ShaftSuperState::Result) {
      App.Settle();
      App.Tap(done = "result/next");
    } else if (Program().AdjustCouplingActive()) {
      App.Element("adjustcoupling/sm");
      App.Settle();
      App.TapText(done = "Continue");
    } else {
      auto const& page = dynamic_cast<AdjustPageViewModel&>(*Program().CurrentVM());
      QString const message = page.Message();
      WaitFor(2);
      if (page.Message() != message) continue;  // she has read the old one
      auto const asksFor = [&](QString const& machine) {
        return page.Message() == Format(App.Application.Lexicon["AdjustPage_Message_MoveOther"], machine);
      };
      bool const isFirst = !page.AdjustToTheLeft() && !page.AdjustToTheRight();
      if (asksFor(page.LeftMachineLabel())) App.Tap(done = "adjust/moveleft");
      else if (asksFor(page.RightMachineLabel()) || isFirst) App.Tap(done = "adjust/moveright");
      else if (page.NextCoupling() > 0) App.Tap(done = "adjust/nextcoupling");
      else if (page.Message() == App.Application.Lexicon["AdjustPage_Message_Aligned"]) App.Tap(done = "adjust/measure");
      if (!page.Message().isEmpty() && std::exchange(last, page.Message()) != last) done += " -> " + last;
    }
    if (!done.isEmpty()) std::cout << done.toStdString() << "  coupling " << Data().CurrentCouplingIndex() + 1 << std::endl;
  }
  ShaftCalcContext const context(Data(), CalculationObjectType::AsLeft, false);
  for (auto const& c : context.Couplings()) {
    for (Direction d : Directions) std::cout << c.Result->CouplingOffsetAngle().Offset(d) << ' ' << c.Result->CouplingOffsetAngle().Angle(d)*100 << "  ";
    std::cout << c.IsCompensated() << std::endl;
  }
  for (auto const& m : context.Machines()) for (auto const& f : m.Result->Feet()) std::cout << f->ValueReferenced(Direction::V) << ' ' << f->ValueReferenced(Direction::H) << std::endl;
  App.Picture("shaft-demo-train-report");
}

// She follows the yellow button and enters nothing.
TEST_F(ShaftDemoWalk, WithoutDistances) {
  for (auto const* const path : {"mainmenu/shaftgroup", "mainmenu/horizontal"}) App.TapAtRest(path);
  App.Element("prepare/next");
  App.Picture("shaft-demo-empty-prepare");
  for (auto const* const path : {"prepare/next", "measure/units", "devicelists/M/22222"}) App.TapAtRest(path);
  App.TapText("Done");
  App.Tap("measure/take");
  WaitFor(8);
  App.Tap("measure/take");
  App.Wait([&] { return !Handler().Acquiring(); }, "the end of the sweep");
  App.Picture("shaft-demo-empty-measure");
  App.Tap("measure/distances");
  EnterDistances();
  App.TapAtRest("prepare/next");
  EXPECT_EQ(Program().State(), ShaftSuperState::Result);
  ExpectResult(0, 0.02);
}

TEST_F(ShaftDemoWalk, FindsTheAnglesOfACardanShaft) {
  Start(ProgramType::DetachedCardan);
  SetDistances();
  Go(ShaftFSMEvent::Measure);
  ConnectUnits(11111, 22222);
  TakePoints(3);
  auto const result = ShaftCalcContext(Data(), CalculationObjectType::AsLeft, false).Couplings().at(0).CalcResult();
  Machine = DemoTrain::Found(ShaftAppMode::DetachedCardan, 0);
  EXPECT_NEAR(result.VerticalResult2, Machine.V.Angle, 0.0002);
  EXPECT_NEAR(result.HorizontalResult2, Machine.H.Angle, 0.0002);
}

TEST_F(ShaftDemoWalk, ShimsLevelAVerticalMachine) {
  Start(ProgramType::Vertical);
  SetDistances();
  Go(ShaftFSMEvent::Measure);
  ConnectUnits(11111, 22222);
  TakePoints(3);
  Machine = DemoTrain::Found(ShaftAppMode::Vertical, 0);
  ExpectResult(0, 0.02);
  Go(ShaftFSMEvent::Result);
  Data().SetAsShimmed();
  WaitFor(0.5);
  Go(ShaftFSMEvent::Measure);
  TakePoints(3);
  // The shaft has turned about the middle of its flange.
  Machine.V = {Machine.F1(Machine.V), 0};
  Machine.H = {Machine.F1(Machine.H), 0};
  ExpectResult(0, 0.02);
}

TEST_F(ShaftDemoWalk, PointMethods) {
  OpenMeasurementPage();
  for (auto const method : {MeasurementMethod::MultiPoint, MeasurementMethod::NineTwelveThree}) {
    App.Tap("measure/method/" + EnumName(method));
    TakePoints(3);
    ExpectResult(0, 0.02);
    App.Tap("measure/new");
  }
  Go(ShaftFSMEvent::Adjust);
  App.Settle();
  App.TapText("3");
  App.Wait([&] { return IsAligned(Direction::H); }, "the horizontal adjustment");
  EXPECT_FALSE(IsAligned(Direction::V));
  // The units then go to where the height is adjusted, and wait for the user's tap.
  auto const& live = Model().LiveHandler;
  App.Wait([&] { return live.AdjustmentMode() == AdjustmentMode::None; }, "the units to leave 3 o'clock");
  WaitFor(1.5);
  App.TapText("12");
  App.Wait([&] { return IsAligned(Direction::V); }, "the vertical adjustment");
}

}  // namespace Kavrel::Orvo::Shaft
