#include "gui/dialogs/popups/Dialog.h"
#include "programs/shaft/details/DetailGraphs.h"
#include "programs/shaft/details/MethodDetails.h"
#include "programs/shaft/model/tests/MeasuringFixture.h"

namespace Kavrel::Orvo::Shaft {
namespace {

class DetailsTest : public MeasuringFixture {
 protected:
  // Both detectors at one angle. Without milliseconds it has no time stamp.
  static DetectorValuePair Pair(float angle, std::optional<int> milliseconds, float sY = 0, float mY = 0) {
    DetectorValuePair pair;
    pair.Unit1value = {.Y = mY, .Incl = angle, .Type = UnitType::M};
    pair.Unit2value = {.Y = sY, .Incl = angle, .Type = UnitType::S};
    if (milliseconds) pair.TimeStamp = QDateTime::fromMSecsSinceEpoch(*milliseconds, Qt::UTC);
    return pair;
  }
  template <class Details>
  Details& MeasureAndShow(MeasurementMethod method) {
    Rig.Connect();
    Rig.Measure(Handler, method);
    Item = Data.Instances().at(0);
    return dynamic_cast<Details&>(
        *ShowMeasurementDetails(Services, {Item, ResultValues(), ShaftMeasurementType::OffsetAngle, false, true}));
  }
  Dialog& Top() { return dynamic_cast<Dialog&>(*Over.Popups.List().back()->Content()); }

  DetailGraphs const Graphs{Units, Texts};
  OffsetAnglePosition const Fit{.Stationary = {1, 2, 3}, .Movable = {-1, 0.5, 0}};
  std::shared_ptr<ShaftMeasurementInstance> Item;
};

TEST_F(DetailsTest, ResidualsRunOnBeyondHalfATurnAndReverseM) {
  // At 90 degrees S should read 2 and M 1; at 180 it is 1 and -0.5; at 270 it is 4 and -1.
  std::vector values{Pair(90, 0, 2.1f, 1), Pair(180, 1, 1, -0.2f), Pair(-90, 2, 4, -1)};
  PlotModel const plot = Graphs.Residuals(values, Fit);
  EXPECT_NEAR(plot.Series[0].Points[0].y(), 0.1, 1e-6);
  EXPECT_NEAR(plot.Series[1].Points[1].y(), -0.3, 1e-6);
  EXPECT_NEAR(plot.Series[1].Points[2].y(), 0, 1e-6);
  EXPECT_EQ(plot.Series[1].Points[2].x(), 270);
  EXPECT_DOUBLE_EQ(plot.Axes[0].Minimum, -0.5);

  values.resize(500, values.back());
  EXPECT_EQ(Graphs.Residuals(values, Fit).Series.All<LineSeries>().size(), 2u);
  values.push_back(values.back());
  EXPECT_EQ(Graphs.Residuals(values, Fit).Series.All<ScatterSeries>().size(), 2u);
}

TEST_F(DetailsTest, SpeedAndTimeSkipValuesWithoutAUsableTimeStamp) {
  std::vector const values{Pair(160, {}), Pair(170, 1000), Pair(-170, 1100), Pair(-160, 1100), Pair(-100, 1200)};
  PlotModel const speed = Graphs.Speed(values);
  EXPECT_EQ(speed.Series[0].Points, (std::vector<QPointF>{{190, 200}, {260, 400}}));
  EXPECT_EQ(speed.Axes[0].Maximum, 500);
  EXPECT_EQ(Graphs.Speed(std::vector{Pair(0, 0), Pair(10, 1000)}).Axes[0].Maximum, 250);
  EXPECT_EQ(Graphs.OverTime(values, &DetectorValue::Incl).Series[0].Points.at(1), QPointF(100, -170));
  EXPECT_EQ(DetailGraphs::Rotation(values).Series[0].Points.back(), QPointF(0.2, 260));
  for (PlotModel const& empty : {Graphs.Speed({}), Graphs.SweepFit({}, Fit), Graphs.Residuals({}, Fit),
                                 Graphs.OverTime({}, &DetectorValue::Y), Graphs.Errors({}), Graphs.Rotation({})}) {
    EXPECT_EQ(empty.Series.Count(), 0u);
  }
}

TEST_F(DetailsTest, ErrorsCombineOffsetAndAngleInTheUsersUnits) {
  // The angle's unit is mm/100 mm.
  Units.SetCurrentAngleSystem(AngleSystem::Small);
  std::vector<DetectorValuePairWithOffsetAngleError> const values{
      {Pair(90, 0), 3, -0.04}, {Pair(-90, 0), 1, 0}, {Pair(0, 0), 0, 0}};
  PlotModel const plot = Graphs.Errors(values);
  EXPECT_EQ(plot.Series[0].Points, (std::vector<QPointF>{{-90, 1}, {0, 0}, {90, 5}}));
}

TEST_F(DetailsTest, TheFittedCurvesOfASweepPassThroughItsReadings) {
  // Also when the measurement was started after the inclinometers were zeroed.
  Data.SetZeroInclinometer(25);
  Data.RemoveMeasurement(*Data.CurrentMeasurement());
  auto& details = MeasureAndShow<SweepDetailsViewVm>(MeasurementMethod::Sweep);
  PlotModel const& fit = details.FittingModel.Model;
  ShaftCalcContext const context(Data, CalculationObjectType::AsLeft, false);
  EXPECT_NEAR(Item->Quality().OffsetAngle().Position_Ychannel().Stationary.Y,
              context.Couplings().at(0).Result->MeasuredOffsetAngle.Position_Ychannel().Stationary.Y, 1e-6);
  for (int const detector : {0, 1}) {
    ASSERT_GT(fit.Series[detector].Points.size(), 100u);
    for (QPointF const& point : fit.Series[detector].Points) {
      QPointF const nearest = fit.Series[detector + 2].Points.at(std::lround((point.x() + 180) / 5));
      ASSERT_NEAR(point.y(), nearest.y(), 0.04) << point.x();
    }
  }
  // One degree in each 0.05 s.
  auto const& speeds = details.SpeedModel.Model.Series[0].Points;
  EXPECT_NEAR(speeds.at(speeds.size() / 2).y(), 20, 1);
  EXPECT_EQ(details.Quality().size(), 6);
  Settings.SetIsBeta(true);
  Item->Quality().SetDirty();
  EXPECT_EQ(details.Quality().size(), 7);
}

TEST_F(DetailsTest, RemovesValuesDownToThreeAndDropsTheOldResult) {
  auto& details = MeasureAndShow<MultiPointDetailsViewVm>(MeasurementMethod::MultiPoint);
  details.DeleteCommand()->Execute(2);
  Top().Buttons.At(1)->Action->Execute();
  EXPECT_EQ(details.ValuesWithError().size(), 5);
  EXPECT_TRUE(details.HasResult());

  for (int const index : {2, 4}) {
    details.DeleteCommand()->Execute(index);
    Top().Buttons.At(0)->Action->Execute();
  }
  EXPECT_FALSE(details.HasResult());
  ASSERT_EQ(details.ValuesWithError().size(), 3);
  EXPECT_EQ(details.FittingDiffModel.Model.Series[0].Points.size(), 3u);
  EXPECT_EQ(details.FittingModel.Model.Series[0].Points.size(), 3u);
  details.DeleteCommand()->Execute(1);
  EXPECT_EQ(Top().Message(), Texts["MultiPointDetails_Values_CannotRemove_Body"]);
  EXPECT_EQ(Item->ValuesCount(), 3);
}

// Without it only two angles are left.
TEST_F(DetailsTest, AValueThatTheResultNeedsStays) {
  Rig.Connect();
  Handler.SetMethod(MeasurementMethod::MultiPoint);
  for (double const angle : {90.0, 0.0, 0.03, -90.0}) Rig.TakePoint(Handler, angle);
  Item = Data.Instances().at(0);
  std::vector<int> removable;
  for (DetectorValuePair const& pair : Item->ValuesCollection()) {
    if (Item->CanRemoveValue(pair.Index.value())) removable.push_back(pair.Index.value());
  }
  EXPECT_EQ(removable, (std::vector{2, 3}));
}

TEST_F(DetailsTest, StopsFollowingWhenClosedAndRemovesNothingWhenLocked) {
  auto& details = MeasureAndShow<UncoupledSweepDetailsViewVm>(MeasurementMethod::UncoupledSweep);
  EXPECT_EQ(details.Quality().size(), 7);
  EXPECT_TRUE(details.DeleteCommand()->CanExecute(1));
  Sessions.CurrentSession()->IsLocked = true;
  EXPECT_FALSE(details.DeleteCommand()->CanExecute(1));
  details.DeleteCommand()->Execute(1);
  EXPECT_EQ(Over.Popups.List().size(), 1u);

  Sessions.CurrentSession()->IsLocked = false;
  Over.Popups.CloseAll();
  Item->ValuesCollection().RemoveLast();
  EXPECT_EQ(details.ValuesWithError().size(), 4);
}

}  // namespace
}  // namespace Kavrel::Orvo::Shaft
