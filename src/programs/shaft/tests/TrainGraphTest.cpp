#include "gui/plot/PlotLayout.h"
#include "gui/plot/PlotPainter.h"
#include "persistence/document/HorizontalShaftPart.h"
#include "programs/shaft/graph/GraphResultVM.h"
#include "programs/shaft/graph/MachineTrainPlotModel.h"
#include "programs/shaft/graph/TrainTableVM.h"
#include "programs/shaft/model/ShaftSimulationModel.h"
#include "programs/shaft/model/tests/MeasuringFixture.h"

namespace Kavrel::Orvo::Shaft {
namespace {

// Four machines, each with two foot pairs 400 mm apart. From the last foot to the coupling centre it is 200 mm, and
// from there to the next foot 300 mm.
class TrainGraphTest : public ProgramFixture {
 protected:
  TrainGraphTest() {
    auto const part = HorizontalShaftPart::CreateNew(4);
    for (auto& machine : part->Machines) {
      machine.TypeIdentifier = TrainItemType::GenericMachine;
      machine.NumberofFeetPair = 2;
      machine.Distances = {{0, 200}, {1, 400}, {2, 100}};
    }
    for (auto& coupling : part->Couplings) {
      coupling.SC = 100;
      coupling.SM = 200;
    }
    Sessions.CurrentSession()->AddPart(part);
    Data.Load(part);
  }

  void Enter(int coupling, ManualEntryValue const& value) {
    Data.CreateNewMeasurement(coupling)->SetMethod(MeasurementMethod::Manual);
    Data.SetManualEntryValue(value);
  }
  void EnterAll() {
    Enter(0, {.V1 = 0.4, .V2 = 0, .H1 = -0.3, .H2 = 0});
    Enter(1, {.V1 = 0, .V2 = 0.001, .H1 = 0, .H2 = 0});
    Enter(2, {.V1 = 0, .V2 = 0, .H1 = 0.01, .H2 = 0});
  }
  std::shared_ptr<ShaftCalcContext> Context() {
    return std::make_shared<ShaftCalcContext>(Data, CalculationObjectType::AsLeft, false);
  }
  PlotModel const& Show(ViewMode mode, int count = 4, int selected = 0, std::shared_ptr<ShaftCalcContext> ctx = {}) {
    Graph.SetContext(ctx ? ctx : Context());
    Graph.SetVisibilityAndZoom(0, count);
    Graph.SetActiveItem(selected);
    Graph.SetViewMode(mode);
    Graph.UpdateResult();
    return Graph.GraphPlotModel()->Model;
  }
  // How much higher the right machine's shaft end is drawn than the left one's.
  static double Step(PlotModel const& plot, int coupling) {
    auto const series = plot.Series.All<MachineTrainSeries>();
    return series.at(2 * coupling + 2)->First().y() - series.at(2 * coupling)->Last().y();
  }
  static double Slope(MachineTrainSeries const& series) {
    QPointF const length = series.Last() - series.First();
    return length.y() / length.x();
  }
  static QStringList BadgeTexts(PlotModel const& plot) {
    QStringList texts;
    for (auto const* const badge : plot.Annotations.All<BadgeAnnotation>()) texts << badge->Text;
    return texts;
  }

  bool const HasSession = (Sessions.StartSession(ProgramType::Train), true);
  ShaftDataModel Data{ShaftAppMode::Train, Sessions, Settings, Configuration};
  GraphResultVM Graph{Units, Texts};
};

TEST_F(TrainGraphTest, DrawsOffsetsAsStepsAndAnglesAsBends) {
  EXPECT_EQ(Show(ViewMode::V).Series.Count(), 0u);
  EXPECT_FALSE(Graph.HasFullResult());
  EXPECT_EQ(Graph.MissingDistances(), "") << "the page asks to measure first";
  EnterAll();
  PlotModel const& plot = Show(ViewMode::VH);
  auto const series = plot.Series.All<MachineTrainSeries>();
  ASSERT_EQ(series.size(), 7u);
  EXPECT_NEAR(Step(plot, 0), 0.4, 0.011);
  EXPECT_NEAR(Step(plot, 1), 0, 0.011);
  EXPECT_NEAR(Slope(*series[4]) - Slope(*series[2]), 0.001, 0.00003);
  EXPECT_NEAR(Step(Graph.SplitGraphPlotModel()->Model, 0), -0.3, 0.011);
  EXPECT_EQ(plot.Legend.Title, "V");
  EXPECT_EQ(BadgeTexts(plot), (QStringList{"1", "2", "3"}));
  EXPECT_EQ(series.front()->FirstPointVisualization, PointVisualization::Foot);
  EXPECT_EQ(series.back()->LastPointVisualization, PointVisualization::Foot);
  EXPECT_EQ(series[1]->FirstPointVisualization, PointVisualization::None);
  // The gap is 3 % of the 3100 mm from the first foot to the last.
  EXPECT_NEAR(series[1]->First().x() - series[0]->Last().x(), 93, 1e-6);

  Graph.SetConfig(false, true);
  EXPECT_NEAR(Step(Show(ViewMode::VH), 0), 0.4, 0.011);
  EXPECT_NEAR(Step(Graph.SplitGraphPlotModel()->Model, 0), 0.3, 0.011);
  EXPECT_TRUE(plot.Axes[0].IsReversed);
  EXPECT_EQ(AxisScale{plot.Axes[1]}.Label(1), "1");
  EXPECT_EQ(AxisScale{Graph.SplitGraphPlotModel()->Model.Axes[1]}.Label(1), "−1");

  Units.SetCurrentUnitSystem(UnitSystem::Imperial);
  EXPECT_NEAR(Step(Show(ViewMode::V), 0), 0.4 / 0.0254, 0.5);
}

TEST_F(TrainGraphTest, TheWindowFollowsTheSelectedCouplingAndEndsWithTheTrain) {
  EnterAll();
  PlotModel const& plot = Show(ViewMode::V, 3, 2);
  EXPECT_EQ(BadgeTexts(plot), (QStringList{"2", "3"}));
  auto const bands = plot.Annotations.All<RectangleAnnotation>();
  EXPECT_EQ(bands.at(0)->Fill, QColor(255, 255, 255, 160));
  EXPECT_EQ(bands.at(1)->Fill, QColor(255, 165, 0, 160));
  EXPECT_EQ(plot.Series.All<MachineTrainSeries>().front()->FirstPointVisualization, PointVisualization::Coupling);

  auto const series = Show(ViewMode::V, 9).Series.All<MachineTrainSeries>();
  ASSERT_EQ(series.size(), 7u);
  EXPECT_EQ(series.back()->LastPointVisualization, PointVisualization::Foot);
}

TEST_F(TrainGraphTest, MachinesBehindAnUnmeasuredCouplingLieLevelWithTheLastKnownPoint) {
  Enter(0, {.V1 = 0, .V2 = 0, .H1 = 0.5, .H2 = 0.001});
  Units.SetCurrentUnitSystem(UnitSystem::Imperial);
  Graph.SetConfig(false, true);
  PlotModel const& plot = Show(ViewMode::H);
  auto const series = plot.Series.All<MachineTrainSeries>();
  ASSERT_EQ(series.size(), 7u);
  EXPECT_NEAR(Slope(*series[2]) - Slope(*series[0]), -0.001 / 0.0254, 0.002);
  for (int i = 3; i < 7; ++i) {
    EXPECT_TRUE(series[i]->IsUnknown);
    EXPECT_EQ(series[i]->Last().y(), series[2]->Last().y());
  }
  EXPECT_EQ(plot.Annotations.All<IconAnnotation>().size(), 4u);  // two machines and two couplings

  Data.SetDistanceValue(1, 1, NAN);
  Show(ViewMode::H);
  EXPECT_FALSE(Graph.HasFullResult());
  EXPECT_EQ(Graph.MissingDistances(), "The graph needs the distances of machine B");
}

TEST_F(TrainGraphTest, TheYAxisStaysWhileTheValuesFitIt) {
  struct Case {
    double Max, Min, PreviousMax, PreviousMin;
    bool IsFresh;
    double Top, Bottom;
  };
  for (auto const& c : {Case{0.2, -0.1, NAN, NAN, true, 1.3, -1.3}, Case{0.45, -0.1, NAN, NAN, true, 1.5, -1.15},
                        Case{0.2, -0.1, 1, 0, false, 1.8, -0.8}, Case{0.2, -0.1, 3, 2, true, 1.3, -1.3}}) {
    MachineTrainPlotModel plot(Units, false);
    EXPECT_EQ(plot.FitYAxis(c.Max, c.Min, false, c.PreviousMax, c.PreviousMin), c.IsFresh);
    EXPECT_NEAR(plot.YAxis().Maximum, c.Top, 1e-9);
    EXPECT_NEAR(plot.YAxis().Minimum, c.Bottom, 1e-9);
  }
}

TEST_F(TrainGraphTest, InnerFeetLieOnTheLineAndIconsStackBelowTheCoupling) {
  MachineTrainPlotModel plot(Units, false);
  auto const add = [&](std::vector<QPointF> const& points) { return plot.AddMachine(points, false, -1, false, false); };
  EXPECT_DOUBLE_EQ(add({{0, 0.29}, {25, 7}, {100, 0.69}})[1].y(), 0.39);
  EXPECT_DOUBLE_EQ(add({{100, -0.2}, {100, 5}, {100, 0.2}})[1].y(), 0.2);
  add({{100, 0}, {200, 0}});
  plot.YAxis().Minimum = -1;
  plot.YAxis().Maximum = 1;
  plot.SetCouplingIconAnnotation("Icon.Shaft.Result.CouplingAdjusted", 1, 32, 32);
  for (int const index : {1, 2, -1}) plot.SetCouplingIconAnnotation("ThermalIcon", index, 25, 25);
  auto const icons = plot.Annotations.All<IconAnnotation>();
  ASSERT_EQ(icons.size(), 2u);
  PlotLayout const layout(plot, {800, 400});
  EXPECT_NEAR(icons[0]->ActualBounds(layout.For()).center().y(), 232, 1);
  EXPECT_NEAR(icons[1]->ActualBounds(layout.For()).top(), icons[0]->ActualBounds(layout.For()).bottom() + 6, 1);
  EXPECT_DOUBLE_EQ(MachineTrainSeries::AngleToHorizon({0, 0}, {10, -10}), 45);
  EXPECT_DOUBLE_EQ(MachineTrainSeries::AngleToHorizon({10, -10}, {0, 0}), -45);
}

TEST_F(TrainGraphTest, TheReportGetsAPictureOnlyWithAResult) {
  EXPECT_TRUE(TrainGraphImage(Context(), ViewMode::V, Units, Texts, Screen.IconGlyphs).isNull());
  EnterAll();
  Data.Coupling(1).SetCouplingType(TrainItemType::SpacerShaft);
  Data.Coupling(1).SetAB(100);
  QImage const picture = TrainGraphImage(Context(), ViewMode::H, Units, Texts, Screen.IconGlyphs);
  EXPECT_EQ(picture.size(), 2 * QSize(880, 410));
  QDir().mkpath("pictures");
  picture.save("pictures/train-graph-report.png");
  Data.SetDistanceValue(1, 1, NAN);
  QImage const note = TrainGraphImage(Context(), ViewMode::H, Units, Texts, Screen.IconGlyphs);
  EXPECT_EQ(note.size(), picture.size()) << "the report says what is missing";
}

TEST_F(TrainGraphTest, DrawsNothingWhileALockedFootHasNoPlace) {
  EnterAll();
  Data.SetDistanceValue(0, 1, NAN);
  Data.LockedFeet().Unlock();
  Data.LockedFeet().LockFoot(0, 0);
  Data.LockedFeet().LockFoot(1, 0);
  PlotModel plot = Show(ViewMode::V);
  EXPECT_EQ(BadgeTexts(plot), QStringList());
  QImage const picture = PlotToImage(plot, {880, 410}, &Screen.IconGlyphs);
  for (std::size_t i = 0; i < plot.Series.Count(); ++i) {
    auto& series = dynamic_cast<MachineTrainSeries&>(plot.Series[i]);
    series.FirstPointVisualization = series.LastPointVisualization = PointVisualization::None;  // hides it
  }
  EXPECT_TRUE(picture == PlotToImage(plot, {880, 410}, &Screen.IconGlyphs));
}

TEST_F(TrainGraphTest, TheTableDoesNotShowAMissingResultAsAligned) {
  TrainTableVM table(Data, Units);
  table.SetContext(Context());
  table.UpdateResult();
  EXPECT_EQ(table.Items.At(0)->LeftResultV.ResultIcon(), "");
}

TEST_F(TrainGraphTest, TheTableGradesEachCouplingAndSelectsIt) {
  EnterAll();
  for (auto const& coupling : Data.Couplings()) {
    coupling->SetRPM(25);
    coupling->Tolerances().SetEnabled(true);
  }
  Data.SetCurrentCouplingIndex(1);
  TrainTableVM table(Data, Units);
  table.SetContext(Context());
  table.UpdateResult();
  ASSERT_EQ(table.Items.Count(), 3);
  TrainTableItemVM const& first = *table.Items.At(0);
  EXPECT_EQ(first.LeftResultV.Result(), "0.40");
  EXPECT_EQ(first.LeftResultH.Result(), "-0.30");
  EXPECT_EQ(first.RightResultV.ResultIcon(), "AlignedIcon");
  EXPECT_GE(first.RightResultV.ToleranceValue(), 0);
  EXPECT_EQ(first.ToleranceValue(), ToleranceVector::Fail);
  EXPECT_GE(table.Items.At(2)->ToleranceValue(), 0);
  EXPECT_TRUE(table.Items.At(1)->Selected());

  table.Items.At(2)->SetSelected(true);
  EXPECT_EQ(Data.CurrentCouplingIndex(), 2);
  EXPECT_FALSE(table.Items.At(1)->Selected());
}

using TwoMachineGraphTest = MeasuringFixture;

TEST_F(TwoMachineGraphTest, TheShadowShowsTheMachineBeforeThePlannedMove) {
  Rig.Connect();
  Rig.Measure(Handler, MeasurementMethod::NineTwelveThree);
  ModelMachine const& machine = Rig.Machine;
  Data.SetVerticalSimulationValue(1, 0, -machine.F1(machine.V));
  Data.SetVerticalSimulationValue(1, 1, -machine.F2(machine.V));
  Model.ShaftSimulationModel.StartInput();
  GraphResultVM graph(Units, Texts);
  graph.RenderOriginalResultAsShadow = true;
  graph.SetContext(Model.ShaftSimulationModel.CalcContext());
  graph.SetSelectedFoot(1, 1);
  graph.UpdateResult();

  auto const series = graph.GraphPlotModel()->Model.Series.All<MachineTrainSeries>();
  ASSERT_EQ(series.size(), 6u);
  MachineTrainSeries const &shadow = *series[4], &planned = *series[5];
  EXPECT_NEAR(shadow[1].y(), machine.F1(machine.V), 0.015);
  EXPECT_NEAR(shadow[2].y(), machine.F2(machine.V), 0.015);
  EXPECT_NEAR(planned[2].y(), 0, 0.015);
  EXPECT_EQ(shadow[1].x(), planned[1].x());
  EXPECT_EQ(shadow.SelectedFoot, -1);
  EXPECT_EQ(planned.SelectedFoot, 1);
  // The stationary machine has no distances, so no feet are drawn for it.
  EXPECT_EQ(series[1]->FirstPointVisualization, PointVisualization::None);
}

}  // namespace
}  // namespace Kavrel::Orvo::Shaft
