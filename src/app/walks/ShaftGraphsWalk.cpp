#include "app/walks/ShaftWalk.h"
#include "programs/shaft/details/MeasurementDetailsVM.h"
#include "programs/shaft/graph/GraphResultVM.h"
#include "programs/shaft/graph/MachineTrainSeries.h"
#include "programs/shaft/model/tests/ModelReadings.h"

namespace Kavrel::Orvo::Shaft {
namespace {

// The details popups, and the graph and table of a machine train.
class ShaftGraphsWalk : public ShaftWalk {
 protected:
  void StartMeasuring() {
    Start();
    SetDistances();
    App.TapText("Measure");
    ConnectUnits();
  }
  MeasurementDetailsVM& Details() {
    return dynamic_cast<MeasurementDetailsVM&>(*App.Application.Dialogs.Popups.List().at(0)->Content());
  }
  // How much higher on the screen the right machine's shaft end is drawn than the left one's.
  double Step(int coupling) {
    auto* const graph = qobject_cast<GraphResultVM*>(Program().CurrentVM()->property("Graph").value<QObject*>());
    auto const series = graph->GraphPlotModel()->Model.Series.All<MachineTrainSeries>();
    return series.at(2 * coupling + 2)->First().y() - series.at(2 * coupling)->Last().y();
  }
  void Enter(int coupling, ManualEntryValue const& value) {
    if (!Data().LastMeasurement(coupling)) Data().CreateNewMeasurement(coupling);
    Data().SetCurrentMeasurement(Data().LastMeasurement(coupling));
    Data().CurrentMeasurement()->SetMethod(MeasurementMethod::Manual);
    Data().SetManualEntryValue(value);
  }
};

// What a tap opens at the end of a long list is in sight, and the list stays there when its rows are replaced.
TEST_F(ShaftGraphsWalk, LongTablesStayWhereTheyWereScrolled) {
  auto const listOf = [this](char const* path) -> QQuickItem& {
    for (auto* const item : App.Element(path).findChildren<QQuickItem*>())
      if (item->inherits("QQuickListView")) return *item;
    throw std::runtime_error("no list");
  };
  auto const place = [&](char const* path) {
    App.Settle();
    return listOf(path).property("contentY").toDouble();
  };
  auto const scrollToTheEnd = [&](char const* path) {
    App.Settle();
    QQuickItem& list = listOf(path);
    list.setProperty("contentY", list.property("contentHeight").toDouble() - list.height());
    return place(path);
  };
  Start();
  SetDistances();
  for (int i = 0; i < 10; ++i) TakeMeasurementOf(Machine, Data());
  App.TapText("Result");
  App.Tap("result/table");
  double const end = scrollToTheEnd("resulttable");
  App.Tap("resulttable/row9");
  App.Picture("shaft-result-table-last-row");
  App.TapText("Delete");
  App.TapText("Yes");
  EXPECT_EQ(Data().Instances().size(), 9u);
  EXPECT_GT(place("resulttable"), end - 80);  // a row less

  ShaftMeasurementInstance& measurement = TakeMeasurementOf(Machine, Data(), 0, MeasurementMethod::MultiPoint);
  for (int angle = 80; angle > -90; angle -= 15) measurement.ValuesCollection().Add(ReadingsOf(Machine, angle), true);
  App.TapText("Result");
  listOf("resulttable").setProperty("contentY", 0);
  App.Tap("resulttable/row0");
  App.TapText("Details");
  double const lastValue = scrollToTheEnd("details");
  EXPECT_GT(lastValue, 80);
  Details().DeleteCommand()->Execute(15);
  App.TapText("Yes");
  EXPECT_GT(place("details"), lastValue - 80);
  App.TapText("Close");

  Program().HomeCommand()->Execute();
  Start(ProgramType::Train);
  while (Data().MachineCount() < 10) Data().AddMachine();
  App.TapText("Result");
  App.Tap("result/train");
  double const last = scrollToTheEnd("traintable");
  App.TapText("Coupling 9");
  EXPECT_EQ(Data().CurrentCouplingIndex(), 8);
  EXPECT_EQ(place("traintable"), last);
}

TEST_F(ShaftGraphsWalk, SweepDetails) {
  StartMeasuring();
  Measure(MeasurementMethod::Sweep);
  App.Tap("measure/details");
  EXPECT_NEAR(Details().property("Result").value<ResultValues>().ValueAt(0), Machine.V.Offset, 0.01);
  for (QString const graph : {"Error", "Speed", "Fit", "Readings", "Rotation"}) {
    App.TapText(graph);
    App.Picture("details-sweep-" + graph.toLower());
  }
  App.TapText("Close");
  App.Element("measure/new");
}

TEST_F(ShaftGraphsWalk, RemovingTheBadValueOfAMultipointRestoresTheResult) {
  StartMeasuring();
  App.Tap("measure/method/MultiPoint");
  for (double const angle : {150, 90, 30, -30, -90, -150}) {
    Machine.V.Offset = angle == 30 ? 0.55 : 0.4;
    TakePoint(angle);
  }
  App.TapText("Result");
  App.Tap("result/table");
  App.Tap("resulttable/row0");
  App.TapText("Details");
  QVariantList const values = Details().ValuesWithError();
  auto const error = [](QVariant const& value) { return std::abs(value.toMap()["OffsetError"].toDouble()); };
  EXPECT_EQ(std::ranges::max(values, {}, error).toMap()["Index"], 3);
  App.Picture("details-multipoint");
  App.TapText("Remove value 3");
  App.TapText("Yes");
  App.TapText("Fit");
  App.Picture("details-multipoint-removed");
  App.TapText("Close");
  App.Picture("details-multipoint-table");
  ExpectResult();
}

TEST_F(ShaftGraphsWalk, UncoupledSweepDetails) {
  StartMeasuring();
  Measure(MeasurementMethod::UncoupledSweep);
  App.Tap("measure/details");
  App.Picture("details-uncoupled");
  App.TapText("Remove value 1");
  App.TapText("Yes");
  App.TapText("Remove value 2");
  App.TapText("OK");
  EXPECT_EQ(Details().ValuesWithError().size(), 3);
  App.Picture("details-uncoupled-removed");
  App.TapText("Close");
  ExpectResult();
}

TEST_F(ShaftGraphsWalk, TrainOfFourPlainAndMirrored) {
  Start(ProgramType::Train);
  while (Data().MachineCount() < 4) Data().AddMachine();
  SetDistances();
  Enter(0, {.V1 = 0.4, .V2 = -0.0005, .H1 = -0.25, .H2 = 0.0003});
  App.TapText("Result");
  App.Tap("result/graph");
  App.TapText("V");
  App.Tap("result/zoom");
  App.Picture("train-graph-unmeasured");

  Program().SendEvent(ShaftFSMEvent::Prepare);
  Enter(1, {.V1 = -0.03, .V2 = 0.0002, .H1 = 0.02, .H2 = 0});
  Enter(2, {.V1 = 0.08, .V2 = 0.0006, .H1 = 0.3, .H2 = -0.0007});
  for (bool const isMirrored : {false, true}) {
    QString const suffix = isMirrored ? "-mirrored" : "";
    Program().SendEvent(ShaftFSMEvent::Prepare);
    Data().SetSetupIsMirrored(isMirrored);
    App.TapText("Result");
    App.Tap("result/train");
    App.TapText("Coupling 2");
    EXPECT_EQ(Data().CurrentCouplingIndex(), 1);
    App.Picture("train-table" + suffix);
    App.Tap("result/graph");
    App.TapText("V");
    EXPECT_NEAR(Step(0), 0.4, 0.011);
    App.Picture("train-graph-v" + suffix);
    App.TapText("H");
    EXPECT_NEAR(Step(0), isMirrored ? 0.25 : -0.25, 0.011);
    App.Tap("result/zoom");
    App.Picture("train-graph-h" + suffix);
  }
}

}  // namespace
}  // namespace Kavrel::Orvo::Shaft
